// Before a hosted conversation overflows its model's window, its older turns are folded into one summary.
import { SUMMARY_PREFIX } from '@orvelle/runner-protocol/continuation.ts';
import { isDisplayReasoningPart } from './display-parts.ts';
import {
  isText,
  isTextPart,
  isToolCallPart,
  jsonTextOf,
  type StreamedMessage,
  type StreamedPart,
  type TextPart,
} from './streamed-message.ts';

/** The share of the context window from which a conversation is compacted. */
const AUTO_COMPACT_THRESHOLD = 0.7;
const KEEP_RECENT_DEFAULT = 6;
/** How many of the newest messages the service replays to the model. */
const CHAT_HISTORY_WINDOW = 20;

const DEFAULT_CONTEXT_WINDOW = 200_000;
const CHARS_PER_TOKEN = 4;

type Messages = readonly StreamedMessage[];

export const tokensOfChars = (chars: number) => Math.ceil(chars / CHARS_PER_TOKEN);

export const messageText = ({ parts }: StreamedMessage) =>
  parts.map((part) => (isTextPart(part) ? part.text : '')).join('');

function toolOutputText(output: unknown): string {
  if (output === null) return '';
  return isText(output) ? output : (jsonTextOf(output) ?? '');
}

function replayedPartText(part: StreamedPart): string {
  if (isDisplayReasoningPart(part)) return part.data.text;
  if (isTextPart(part) || isTextPart(part, 'reasoning')) return part.text;
  if (!isToolCallPart(part)) return '';
  if (part.state === 'output-error') return part.errorText ?? '';
  return part.state === 'output-available' ? toolOutputText(part.output) : '';
}

export const replayedText = ({ parts }: StreamedMessage) => parts.map(replayedPartText).join('');

/** The newest messages, and the summary of those before them, which goes along with every question. */
function replayedMessages(messages: Messages): Messages {
  const recent = messages.slice(-CHAT_HISTORY_WINDOW);
  const [first] = messages;
  return first && first !== recent[0] && isSummaryText(messageText(first)) ? [first, ...recent] : recent;
}

export const estimateTokens = (messages: Messages) =>
  tokensOfChars(replayedMessages(messages).reduce((sum, message) => sum + replayedText(message).length, 0));

export const canCompact = (messages: Messages, keepRecent = KEEP_RECENT_DEFAULT) =>
  messages.length > keepRecent;

export const isNearlyFull = (tokens: number, contextWindow = DEFAULT_CONTEXT_WINDOW) =>
  tokens >= contextWindow * AUTO_COMPACT_THRESHOLD;

export function shouldAutoCompact({
  messages,
  contextWindow = DEFAULT_CONTEXT_WINDOW,
  lastCompactedCount = 0,
  keepRecent,
  tokens = estimateTokens(messages),
}: {
  messages: Messages;
  /**
   * How full the context is, where that was measured. The estimate knows nothing of instructions and tools.
   */
  tokens?: number;
  contextWindow?: number;
  /** How many messages the last compaction left. */
  lastCompactedCount?: number;
  keepRecent?: number;
}): boolean {
  return (
    canCompact(messages, keepRecent) &&
    messages.length > lastCompactedCount + 2 &&
    isNearlyFull(tokens, contextWindow)
  );
}

export function splitForCompaction(messages: Messages, keepRecent = KEEP_RECENT_DEFAULT) {
  const cut = Math.max(0, messages.length - keepRecent);
  return { older: messages.slice(0, cut), recent: messages.slice(cut) };
}

export const flattenTranscript = (messages: Messages) =>
  messages
    .filter((message) => messageText(message) !== '')
    .map((message) => `${message.role}: ${messageText(message)}`)
    .join('\n');

export const summaryText = (summary: string) => `${SUMMARY_PREFIX}\n${summary}`;

export const isSummaryText = (text: string) => text.trimStart().startsWith(SUMMARY_PREFIX);

export const summaryBody = (text: string) =>
  isSummaryText(text) ? text.trimStart().slice(SUMMARY_PREFIX.length).trimStart() : text;

function buildSummaryMessage(summary: string, id: string): StreamedMessage {
  const part: TextPart = { type: 'text', text: summaryText(summary) };
  return { id, role: 'assistant', parts: [part] };
}

/**
 * Removes the measured usage from a message. It was measured before the compaction, and would
 * leave the meter full after it.
 */
export function withoutMeasuredUsage<Message extends StreamedMessage>(message: Message): Message {
  const { metadata } = message;
  if (typeof metadata !== 'object' || metadata === null || !('usage' in metadata)) return message;
  const { usage: _measured, ...rest } = metadata;
  return { ...message, metadata: rest };
}

export function applyCompaction(
  messages: Messages,
  summary: string,
  id: string,
  keepRecent?: number,
): Messages {
  const { older, recent } = splitForCompaction(messages, keepRecent);
  return older.length === 0
    ? messages
    : [buildSummaryMessage(summary, id), ...recent.map(withoutMeasuredUsage)];
}

export interface CompactionReconcileSteps {
  isBusy(): boolean;
  stop(): void;
  writeFreshThread(): Promise<void>;
  switchActive(): void;
  deleteOldThread(): Promise<void>;
}

/** The old thread is deleted last, so that it is still whole if a step before that fails. */
export async function reconcileCompactedThread(steps: CompactionReconcileSteps) {
  if (steps.isBusy()) steps.stop();
  await steps.writeFreshThread();
  steps.switchActive();
  await steps.deleteOldThread();
}
