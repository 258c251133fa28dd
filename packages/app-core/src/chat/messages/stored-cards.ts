// The service sends a card only on the live stream. A stored message keeps the waiting call and a note in
// its metadata, from which the card is built again.
import { cardId } from '@orvelle/ai/card-id.ts';
import {
  isText,
  isToolCallPart,
  memberOf,
  type StreamedMessage,
  type ToolCallPart,
} from '@orvelle/ai/streamed-message.ts';
import {
  isSuspendedQuestionPart,
  SUSPENDED_QUESTION_TYPE,
  type SuspendedQuestionPart,
} from '@orvelle/ai/suspended-question.ts';
import {
  isToolApprovalPart,
  isToolApprovalPreview,
  type ToolApprovalPart,
  toolApprovalPart,
} from '@orvelle/ai/tool-approval.ts';
import type { ChatTurnUsage } from '@orvelle/ai/turn-usage.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import { isSettledCall } from './tool-call-view.ts';

interface WaitingEntry {
  toolCallId: string;
  runId: string;
  toolName?: unknown;
  suspendPayload?: unknown;
  args?: unknown;
  preview?: unknown;
}

interface ChatMessageMetadata {
  suspendedTools?: Record<string, WaitingEntry>;
  pendingToolApprovals?: Record<string, WaitingEntry>;
  usage?: ChatTurnUsage;
}

type Card = SuspendedQuestionPart | ToolApprovalPart;

/** Checks a part that comes from a store, and so may have any shape. */
export function isReadableCall(part: unknown): part is ToolCallPart {
  const type = memberOf(part, 'type');
  return (
    isText(type) &&
    isToolCallPart({ type }) &&
    isText(memberOf(part, 'toolCallId')) &&
    isText(memberOf(part, 'state'))
  );
}

const isWaitingEntry = (entry: unknown): entry is WaitingEntry =>
  isText(memberOf(entry, 'toolCallId')) && isText(memberOf(entry, 'runId'));

const addressOf = ({ runId, toolCallId, toolName }: WaitingEntry) => ({
  runId,
  toolCallId,
  ...(isText(toolName) && { toolName }),
});

/** The cards of calls that still wait, if the message lacks them. Keys are the ids of the calls. */
export function storedCards({ parts, metadata }: StreamedMessage): Map<string, Card> {
  const cards = new Map<string, Card>();
  if (!isRecord(metadata)) return cards;

  const openIds = new Set(
    parts.flatMap((part) => (isReadableCall(part) && !isSettledCall(part) ? part.toolCallId : [])),
  );
  const shownCards = new Set(
    parts.flatMap((part) =>
      isSuspendedQuestionPart(part) || isToolApprovalPart(part) ? cardId(part.data) : [],
    ),
  );
  const owedEntries = (name: keyof ChatMessageMetadata) =>
    Object.values(isRecord(metadata[name]) ? metadata[name] : {})
      .filter(isWaitingEntry)
      .filter((entry) => openIds.has(entry.toolCallId) && !shownCards.has(cardId(entry)));

  for (const entry of owedEntries('suspendedTools')) {
    const suspendPayload = isRecord(entry.suspendPayload) ? entry.suspendPayload : entry.args;
    const card: unknown = { type: SUSPENDED_QUESTION_TYPE, data: { ...addressOf(entry), suspendPayload } };
    if (isSuspendedQuestionPart(card)) cards.set(entry.toolCallId, card);
  }
  for (const { preview, ...entry } of owedEntries('pendingToolApprovals')) {
    const data = { ...addressOf(entry), ...(isToolApprovalPreview(preview) && { preview }) };
    cards.set(entry.toolCallId, toolApprovalPart(data));
  }
  return cards;
}
