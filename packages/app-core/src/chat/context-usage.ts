import { type ChatTurnUsage, readChatTurnUsage } from '@orvelle/ai/turn-usage.ts';

/** How full a conversation's context is. */
export interface ContextUsage {
  tokens: number;
  source: 'estimated' | 'reported';
  /** Absent when nobody knows it. */
  contextWindow?: number;
}

/** The usage last reported for each conversation, by its session id. */
export type SessionUsage = Readonly<Record<string, ContextUsage>>;

/** Reads back past unmeasured messages, so that the figure holds still while the next turn runs. */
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
