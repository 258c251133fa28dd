import { isToolCallPart, type StreamedMessage, withParts } from '@orvelle/ai/streamed-message.ts';
import { isSuspendedQuestionPart, type SuspendedQuestionPart } from '@orvelle/ai/suspended-question.ts';

type QuestionMatcher = (question: { runId: string; toolCallId?: string }) => boolean;

type Mark = Pick<SuspendedQuestionPart['data'], 'resumed' | 'skipped'>;

/**
 * Marks the open questions that `matches` picks as answered or skipped. An untouched message stays the identical
 * object: views are cached by it, and callers compare to learn whether any question was still open.
 */
export const markQuestions = <Message extends StreamedMessage>(
  messages: readonly Message[],
  matches: QuestionMatcher,
  mark: Mark,
): Message[] => messages.map((message) => markQuestionsOf(message, matches, mark));

export const markQuestionsSkipped = <Message extends StreamedMessage>(
  messages: readonly Message[],
  matches: QuestionMatcher,
): Message[] => markQuestions(messages, matches, { skipped: true });

function markQuestionsOf<Message extends StreamedMessage>(
  message: Message,
  matches: QuestionMatcher,
  mark: Mark,
): Message {
  // An answered question holds its tool's result in the same message.
  const settledCallIds = new Set(
    message.parts
      .filter(isToolCallPart)
      .filter(({ state }) => state === 'output-available')
      .map(({ toolCallId }) => toolCallId),
  );
  const parts = message.parts.map((part) => {
    if (!isSuspendedQuestionPart(part)) return part;
    const { runId, toolCallId, resumed, skipped } = part.data;
    if (resumed || skipped || (toolCallId && settledCallIds.has(toolCallId))) return part;
    if (!matches(toolCallId ? { runId, toolCallId } : { runId })) return part;
    return { ...part, data: { ...part.data, ...mark } };
  });
  return withParts(message, parts);
}
