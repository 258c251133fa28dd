import type { ChatViewMessage, ChatViewPart } from '@orvelle/ai/chat-view-message.ts';
import { estimateTokens, tokensOfChars } from '@orvelle/ai/compaction.ts';
import type { StreamedMessage } from '@orvelle/ai/streamed-message.ts';
import { type ChatTurnUsage, readChatTurnUsage } from '@orvelle/ai/turn-usage.ts';
import type { TokenUsage } from '@orvelle/runner-protocol/run-events.ts';

/** How full a conversation's context is. */
export interface ContextUsage {
  tokens: number;
  source: 'estimated' | 'reported';
  /** Absent when nobody knows it. */
  contextWindow?: number;
}

/** The usage last reported for each conversation, by its session id. */
export type SessionUsage = Readonly<Record<string, ContextUsage>>;

/** The usage of the last message that has one. The running turn has none, and the figure must not vanish. */
export function latestReportedUsage(messages: readonly { metadata?: unknown }[]): ChatTurnUsage | null {
  const measured = messages.findLast((message) => readChatTurnUsage(message.metadata));
  return readChatTurnUsage(measured?.metadata);
}

/** A null usage forgets the conversation. With nothing to change, the same record comes back. */
export function rememberSessionUsage(
  previous: SessionUsage,
  sessionId: string | null,
  usage: ContextUsage | null,
): SessionUsage {
  if (!sessionId) return previous;
  if (usage) return { ...previous, [sessionId]: usage };
  if (!Object.hasOwn(previous, sessionId)) return previous;
  const { [sessionId]: _forgotten, ...rest } = previous;
  return rest;
}

const usageOf = (tokens: number, source: ContextUsage['source'], contextWindow?: number): ContextUsage => ({
  tokens,
  source,
  ...(contextWindow !== undefined && { contextWindow }),
});

/** The estimate for the cloud lane. It is the same figure by which that lane decides when to compact. */
const estimateContextUsage = (messages: readonly StreamedMessage[], contextWindow?: number) =>
  usageOf(estimateTokens(messages), 'estimated', contextWindow);

/** How full the cloud lane's context is: as measured with the last turn, or else as estimated. */
export const cloudContextUsage = (messages: readonly StreamedMessage[], contextWindow?: number) =>
  reportedContextUsage(latestReportedUsage(messages), contextWindow) ??
  estimateContextUsage(messages, contextWindow);

/** From so many of the newest messages the standing cost is taken. It hardly changes. */
const MEASURED_MESSAGES = 10;

/**
 * What each question costs before anything is said in it: the instructions and the tools. A measured turn tells it, less
 * its estimated words. Pictures are measured too but never estimated, so the turn with the smallest difference counts.
 * Without a measured turn it is 0.
 */
export function standingTokens(messages: readonly StreamedMessage[]): number {
  const differences = messages.slice(-MEASURED_MESSAGES).flatMap((message) => {
    const measured = reportedContextUsage(readChatTurnUsage(message.metadata));
    return measured ? measured.tokens - estimateTokens(messages.slice(0, messages.indexOf(message) + 1)) : [];
  });
  return differences.length > 0 ? Math.max(0, Math.min(...differences)) : 0;
}

function replayedLength(part: ChatViewPart): number {
  if (part.kind === 'text' || part.kind === 'reasoning') return part.text.length;
  return part.kind === 'tool' ? (part.detail?.length ?? 0) : 0;
}

/** The estimate for a coding CLI, which reads its whole history with each turn. Null if there is none. */
export function estimateTranscriptUsage(
  messages: readonly ChatViewMessage[],
  contextWindow?: number,
): ContextUsage | null {
  let chars = 0;
  for (const { parts } of messages) for (const part of parts) chars += replayedLength(part);
  return chars > 0 ? usageOf(tokensOfChars(chars), 'estimated', contextWindow) : null;
}

const aboveZero = (value = 0) => (value > 0 ? value : undefined);

/**
 * Null when the run measured nothing. `contextWindow` is what the catalogue says of the model, and counts
 * only if the run does not report a window itself.
 */
export function reportedContextUsage(usage?: TokenUsage | null, contextWindow?: number): ContextUsage | null {
  if (!usage) return null;
  const window = aboveZero(usage.contextWindow) ?? contextWindow;
  // The other counts are for the cost. They add up all steps of a turn, so they can exceed the window.
  const measured = aboveZero(usage.contextTokens) ?? (usage.inputTokens ?? 0) + (usage.outputTokens ?? 0);
  return measured > 0 ? usageOf(Math.min(measured, aboveZero(window) ?? measured), 'reported', window) : null;
}
