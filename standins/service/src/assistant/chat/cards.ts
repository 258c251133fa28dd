import { cardId } from '@orvelle/ai/card-id.ts';
import { isToolCallPart, memberOf } from '@orvelle/ai/streamed-message.ts';
import {
  isSuspendedQuestionPart,
  SUSPENDED_QUESTION_TYPE,
  type SuspendedQuestionPart,
  skippedQuestionResult,
} from '@orvelle/ai/suspended-question.ts';
import { isToolApprovalPart, TOOL_APPROVAL_TYPE, type ToolApprovalPart } from '@orvelle/ai/tool-approval.ts';
import { APPROVAL_NOT_GIVEN } from '@orvelle/ai/tool-failure.ts';
import type { Chunk, Message, Part } from '../message.ts';

export type Card = (ToolApprovalPart | SuspendedQuestionPart) & { id?: string };

type Result = Extract<Chunk, { type: `tool-output-${string}` }>;

/**
 * A card with its answer on it, and the result for the call that waited for it. Vendors refuse a conversation
 * in which a call has no result.
 */
export interface Closing {
  card: Card;
  result: Result;
}

type Marks = Pick<ToolApprovalPart['data'], 'decision'> &
  Pick<SuspendedQuestionPart['data'], 'resumed' | 'skipped'>;

export const cardWith = (card: Card, marks?: Marks) =>
  ({ type: card.type, id: cardId(card.data), data: { ...card.data, ...marks } }) as Card;

export const isOpenCard = (part: { type: string }): part is Part & Card =>
  (isToolApprovalPart(part) && !part.data.decision) ||
  (isSuspendedQuestionPart(part) && !part.data.resumed && !part.data.skipped);

export const openCardsOf = ({ parts }: Message): Card[] => parts.filter(isOpenCard);

const isWaitingCall = (part: Part, toolCallId: unknown) =>
  isToolCallPart(part) && part.toolCallId === toolCallId && !String(part.state).startsWith('output-');

export function closedUnanswered(card: Card): Closing {
  const { toolCallId = '' } = card.data;
  return card.type === SUSPENDED_QUESTION_TYPE
    ? {
        card: cardWith(card, { skipped: true }),
        result: { type: 'tool-output-available', toolCallId, output: skippedQuestionResult() },
      }
    : {
        card: cardWith(card, { decision: 'cancelled' }),
        result: {
          type: 'tool-output-error',
          toolCallId,
          errorText: `${APPROVAL_NOT_GIVEN}: The user went on without deciding, so nothing ran.`,
        },
      };
}

export function withClosing(message: Message, { card, result: { type, ...outcome } }: Closing): Message {
  const parts = message.parts.map((part) => {
    if (isOpenCard(part) && cardId(part.data) === card.id) return card;
    const state = type.replace('tool-', '');
    return isWaitingCall(part, outcome.toolCallId) ? { ...part, ...outcome, state } : part;
  });
  return { ...message, parts: parts as Part[] };
}

const WAITING_LISTS = [
  ['suspendedTools', SUSPENDED_QUESTION_TYPE],
  ['pendingToolApprovals', TOOL_APPROVAL_TYPE],
] as const;

/**
 * The message as it is stored. There a waiting call is a bare tool part, and its card is an
 * entry in the metadata.
 */
export function toStored(message: Message): Message {
  const open = openCardsOf(message);
  const lists = WAITING_LISTS.flatMap(([list, type]) => {
    const entries = open.filter((card) => card.type === type).map(({ data }) => [data.toolCallId, data]);
    return entries.length > 0 ? [[list, Object.fromEntries(entries)]] : [];
  });
  return {
    ...message,
    parts: message.parts.filter((part) => !isOpenCard(part)),
    metadata: { ...message.metadata, ...Object.fromEntries(lists) },
  };
}

/** The message with its cards as parts again, each after its call. */
export function fromStored(message: Message): Message {
  const {
    suspendedTools: _questions,
    pendingToolApprovals: _approvals,
    ...metadata
  } = message.metadata ?? {};
  const cards = WAITING_LISTS.flatMap(([list, type]) =>
    Object.values(message.metadata?.[list] ?? {}).map((data) => ({ type, data }) as Part),
  ).flatMap((part) => (isOpenCard(part) ? cardWith(part) : []));
  const parts = message.parts.flatMap((part) => [
    part,
    ...cards.filter(({ data }) => isWaitingCall(part, memberOf(data, 'toolCallId'))),
  ]);
  return { ...message, parts, metadata };
}
