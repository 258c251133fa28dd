// What the cloud lane does to its transcript. An untouched message stays the identical object.
import type {
  ApprovalView,
  ChatViewMessage,
  ChatViewPart,
  QuestionView,
} from '@orvelle/ai/chat-view-message.ts';
import { SETTLED_TOOL_STATUS, settleOpenTools } from '@orvelle/ai/run-transcript.ts';
import type { FilePart, StreamedMessage, TextPart } from '@orvelle/ai/streamed-message.ts';
import { DENIED_CALL, UNANSWERED_CALL, UNDECIDED_CALL } from '@orvelle/ai/tool-failure.ts';
import { isQuestionTool } from '@orvelle/ai/tool-name.ts';
import { toolLine } from '@orvelle/runner-protocol/continuation.ts';
import { fieldsOf } from '@orvelle/utils/helpers/records.ts';
import { markQuestionsSkipped } from '../mark-questions.ts';
import { markApprovalsCancelled } from '../messages/mark-approvals.ts';
import { toChatViewMessage } from '../messages/to-chat-view-message.ts';
import { chatViewToUiMessage } from '../messages/to-streamed-message.ts';
import type { QuestionSkip } from './chat-backend.ts';

export type Transcript = readonly StreamedMessage[];

const liveViews = new WeakMap<StreamedMessage, ChatViewMessage>();
const restingViews = new WeakMap<StreamedMessage, ChatViewMessage>();

export const isCard = (part: ChatViewPart) => part.kind === 'approval' || part.kind === 'question';

export const isOpenCard = (part: ApprovalView | QuestionView) =>
  part.kind === 'approval' ? !part.decision : !part.answered && !part.skipped;

function endWithout(card?: ApprovalView | QuestionView) {
  if (card?.kind === 'approval') return card.decision === 'denied' ? DENIED_CALL : UNDECIDED_CALL;
  return SETTLED_TOOL_STATUS;
}

/**
 * The view of a message that is not being streamed into. Nothing runs in it: a call that seems to run waits
 * for its card, or was cut off.
 */
export function atRest(view: ChatViewMessage): ChatViewMessage {
  const parts = view.parts.flatMap((part, index): ChatViewPart | ChatViewPart[] => {
    if (part.kind !== 'tool' || part.status !== 'running') return part;
    // A card stands below its call. One above it has the same id only because the model server repeats
    // itself.
    const card = view.parts
      .slice(index)
      .filter(isCard)
      .find(({ toolCallId }) => toolCallId === part.toolCallId);
    if (card?.kind === 'approval' && card.isInDoubt)
      return { ...part, status: 'error', detail: UNANSWERED_CALL };
    if (card && isOpenCard(card)) return part;
    // The service need not send the person's answer back as the call's result.
    if (card?.kind === 'question' && card.answered) return { ...part, status: 'done' };
    // Only an approved call is known to have run. Any other must not read as "Recorded".
    if (card?.kind === 'approval' && card.decision === 'approved') return settleOpenTools([part]);
    return { ...part, status: 'error', detail: endWithout(card) };
  });
  return { ...view, parts };
}

/**
 * The message, with those calls added as text of which its words do not tell. A summary is written from the
 * text alone. It would otherwise report "The car is now worth 18,000" as a change that was made, after the
 * person had denied it. And what an answer had changed before it broke off could be changed once more.
 */
export function withUntoldCalls(message: StreamedMessage): StreamedMessage {
  const { parts, unfinished } = projectMessage(message);
  const lines = parts.flatMap((part) => {
    if (part.kind !== 'tool' || isQuestionTool(part.name) || (part.status === 'done' && !unfinished))
      return [];
    const result = part.status === 'running' ? UNDECIDED_CALL : part.detail;
    return { type: 'text', text: `\n${toolLine({ name: part.name, result })}` } as const;
  });
  return lines.length > 0 ? { ...message, parts: [...message.parts, ...lines] } : message;
}

/** A card's answer lets an answer go on that had broken off before. */
const stillGrowing = ({ unfinished: _, ...view }: ChatViewMessage): ChatViewMessage => view;

/** Views are cached by their message, so that a streamed chunk converts only the message that it changes. */
export function projectMessage(message: StreamedMessage, isLive = false): ChatViewMessage {
  const views = isLive ? liveViews : restingViews;
  const view = views.get(message) ?? (isLive ? stillGrowing : atRest)(toChatViewMessage(message));
  views.set(message, view);
  return view;
}

export function userTurn(
  text: string,
  files: readonly FilePart[] = [],
  id: string = crypto.randomUUID(),
): StreamedMessage {
  const words: TextPart[] = text || files.length === 0 ? [{ type: 'text', text }] : [];
  return { id, role: 'user', parts: [...files, ...words] };
}

/** Puts the answer where the message with its id stands, or else at the end. A refused turn may follow it. */
export function withAnswer(transcript: Transcript, answer: StreamedMessage): Transcript {
  const index = transcript.findLastIndex(({ id }) => id === answer.id);
  return index < 0 ? [...transcript, answer] : transcript.with(index, answer);
}

const withUnfinished = (message: StreamedMessage, isUnfinished: boolean): StreamedMessage => ({
  ...message,
  metadata: { ...fieldsOf(message.metadata), isUnfinished },
});

/** Marks an answer that broke off, so that its beginning does not pass for all of it. */
export const withCutOff = (transcript: Transcript, answerId: string | null): Transcript =>
  transcript.map((message) => (message.id === answerId ? withUnfinished(message, true) : message));

/**
 * How far a part has brought its answer. A finished call counts more than one that waits with its card. The card itself
 * counts only until it is answered, since the service may store nothing of it but the result of its call.
 */
function stepsOf(part: ChatViewPart) {
  if (part.kind === 'tool') return part.status === 'running' ? 1 : 3;
  const isWaiting = isCard(part) && isOpenCard(part) && !('isInDoubt' in part);
  return isWaiting ? 1 : 0;
}

const progressOf = ({ parts }: ChatViewMessage) => parts.reduce((steps, part) => steps + stepsOf(part), 0);

const lengthOf = ({ parts }: ChatViewMessage) =>
  parts.reduce((length, part) => length + (part.kind === 'text' ? part.text.length : 0), 0);

/**
 * Whether a stored answer is complete. The service stores it after each step, and more follows a call, unless that is a
 * question which the person has skipped.
 */
export function isWhole({ role, parts, unfinished }: ChatViewMessage) {
  const last = parts.at(-1);
  return role === 'assistant' && !unfinished && (last?.kind !== 'tool' || last.skipped === true);
}

/** Whether the service will add nothing to a thread by itself. */
export const hasSettled = (stored: readonly ChatViewMessage[]) => {
  const last = stored.at(-1);
  return last === undefined || last.unfinished === true || isWhole(last);
};

/** Whether the stored answer did or said more than the page has heard of, or has ended otherwise. */
export function tellsMore(stored: ChatViewMessage, heard: ChatViewMessage = { ...stored, parts: [] }) {
  const more = progressOf(stored) - progressOf(heard) || lengthOf(stored) - lengthOf(heard);
  return more > 0 || (more === 0 && (heard.unfinished ? isWhole(stored) : stored.unfinished === true));
}

/**
 * Takes from the service's copy each answer that did or said more than the page has heard of, or that broke
 * off.
 */
export function withFullerAnswers(transcript: Transcript, stored: readonly ChatViewMessage[]): Transcript {
  const heard = new Map(transcript.map((message) => [message.id, message]));
  return stored.reduce((result, answer, index) => {
    const ours = heard.get(answer.id);
    if (answer.role === 'user' || !tellsMore(answer, ours && toChatViewMessage(ours))) return result;
    const longer = withUnfinished({ ...ours, ...chatViewToUiMessage(answer) }, !isWhole(answer));
    if (ours) return withAnswer(result, longer);
    const asked = result.findIndex(({ id }) => id === stored[index - 1]?.id);
    return asked < 0 ? result : result.toSpliced(asked + 1, 0, longer);
  }, transcript);
}

/** Adds the turns that only the service has, each behind the one that it follows there. */
export const withTurnsFromElsewhere = (
  transcript: Transcript,
  stored: readonly ChatViewMessage[],
): Transcript =>
  stored.reduce((result, message, index) => {
    const before = result.findIndex(({ id }) => id === stored[index - 1]?.id);
    const isSeen = result.some(({ id }) => id === message.id);
    return isSeen || before < 0 ? result : result.toSpliced(before + 1, 0, chatViewToUiMessage(message));
  }, transcript);

/** Whether any of the person's turns on this page is stored. */
export function hasTurnOf(transcript: Transcript, stored: readonly ChatViewMessage[]) {
  const storedIds = new Set(stored.map(({ id }) => id));
  return transcript.some(({ id, role }) => role === 'user' && storedIds.has(id));
}

/**
 * Whether another device has deleted the conversation, or compacted it until none of these turns was left. A
 * turn without an answer may never have reached the service.
 */
export const isReplaced = (transcript: Transcript, stored: readonly ChatViewMessage[]) =>
  transcript.some(({ role }) => role === 'assistant') &&
  !transcript.some(({ id }) => stored.some((message) => message.id === id));

/** A message sent past open cards declines them. */
export const withCardsPassed = (transcript: Transcript) =>
  markApprovalsCancelled(markQuestionsSkipped(transcript, () => true));

export const isAddressed = (card: QuestionSkip, { runId, toolCallId = card.toolCallId }: QuestionSkip) =>
  card.runId === runId && card.toolCallId === toolCallId;

export const holderOfOpenCard = (transcript: Transcript, address: QuestionSkip) =>
  transcript.findLast((message) =>
    projectMessage(message).parts.some(
      (part) => isCard(part) && isOpenCard(part) && isAddressed(part, address),
    ),
  );
