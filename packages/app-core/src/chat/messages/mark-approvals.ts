// A decision, once set, is never changed. An untouched message stays the identical object.
import { isToolCallPart, type StreamedMessage, withParts } from '@orvelle/ai/streamed-message.ts';
import {
  isToolApprovalPart,
  type ToolApprovalDecision,
  type ToolApprovalPart,
} from '@orvelle/ai/tool-approval.ts';

function decideCards<Message extends StreamedMessage>(
  message: Message,
  decision: ToolApprovalDecision,
  matches: (card: ToolApprovalPart['data']) => boolean,
): Message {
  const parts = message.parts.map((part) =>
    isToolApprovalPart(part) && !part.data.decision && matches(part.data)
      ? { ...part, data: { ...part.data, decision } }
      : part,
  );
  return withParts(message, parts);
}

/** For when the service has accepted the answer. */
export const markApprovalDecided = <Message extends StreamedMessage>(
  messages: readonly Message[],
  { runId, toolCallId, approved }: { runId: string; toolCallId: string; approved: boolean },
): Message[] =>
  messages.map((message) =>
    decideCards(
      message,
      approved ? 'approved' : 'denied',
      (card) => card.runId === runId && card.toolCallId === toolCallId,
    ),
  );

const hasSettled = ({ parts }: StreamedMessage, toolCallId: string) =>
  parts
    .filter(isToolCallPart)
    .some(
      (call) =>
        call.toolCallId === toolCallId &&
        call.state !== 'approval-requested' &&
        call.state !== 'input-available',
    );

/** For when the service has accepted a message that was sent past the cards: their calls will never run. */
export const markApprovalsCancelled = <Message extends StreamedMessage>(
  messages: readonly Message[],
): Message[] =>
  messages.map((message) =>
    decideCards(message, 'cancelled', (card) => !hasSettled(message, card.toolCallId)),
  );
