// A decision, once set, is never changed. An untouched message stays the identical object.
import { isToolCallPart, type StreamedMessage, withParts } from '@orvelle/ai/streamed-message.ts';
import { isToolApprovalPart, type ToolApprovalPart } from '@orvelle/ai/tool-approval.ts';

function markCards<Message extends StreamedMessage>(
  message: Message,
  mark: Pick<ToolApprovalPart['data'], 'decision' | 'isInDoubt'>,
  matches: (card: ToolApprovalPart['data']) => boolean,
): Message {
  const parts = message.parts.map((part) =>
    isToolApprovalPart(part) && !part.data.decision && matches(part.data)
      ? { ...part, data: { ...part.data, ...mark } }
      : part,
  );
  return withParts(message, parts);
}

/**
 * Marks a card with the person's decision once the service has accepted it, or with `isInDoubt` when an
 * Approve got no answer.
 */
export const markApproval = <Message extends StreamedMessage>(
  messages: readonly Message[],
  { runId, toolCallId }: { runId: string; toolCallId: string },
  mark: Parameters<typeof markCards>[1],
): Message[] =>
  messages.map((message) =>
    markCards(message, mark, (card) => card.runId === runId && card.toolCallId === toolCallId),
  );

/** The last call of that id counts: a model server may use one id in two steps. */
function hasSettled({ parts }: StreamedMessage, toolCallId: string) {
  const state = parts.filter(isToolCallPart).findLast((call) => call.toolCallId === toolCallId)?.state;
  return state !== undefined && state !== 'approval-requested' && state !== 'input-available';
}

/**
 * Cancels the open cards, once the service has accepted a message that was sent past them: their calls will
 * never run.
 */
export const markApprovalsCancelled = <Message extends StreamedMessage>(
  messages: readonly Message[],
): Message[] =>
  messages.map((message) =>
    markCards(message, { decision: 'cancelled' }, (card) => !hasSettled(message, card.toolCallId)),
  );
