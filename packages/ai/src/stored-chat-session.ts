import type { ModelKey } from '@orvelle/runner-protocol/model-key.ts';
import type { ChatViewMessage } from './chat-view-message.ts';
import { isText, memberOf } from './streamed-message.ts';

/** A conversation, the same in every store. */
export interface StoredChatSession {
  id: string;
  /** Empty while it has none. */
  title: string;
  /** Milliseconds since the epoch. */
  updatedAt: number;
  /** What it last ran on. */
  modelKey: ModelKey | null;
  /** Oldest first. A listing may leave it empty. */
  messages: readonly ChatViewMessage[];
}

/** The parts themselves are not inspected. */
export const isChatViewMessageArray = (value: unknown): value is ChatViewMessage[] =>
  Array.isArray(value) &&
  value.every((message) => isText(memberOf(message, 'id')) && Array.isArray(memberOf(message, 'parts')));

export function isStoredChatSession(value: unknown): value is StoredChatSession {
  const modelKey = memberOf(value, 'modelKey');
  return (
    isText(memberOf(value, 'id')) &&
    isText(memberOf(value, 'title')) &&
    typeof memberOf(value, 'updatedAt') === 'number' &&
    (modelKey === null || isText(modelKey)) &&
    isChatViewMessageArray(memberOf(value, 'messages'))
  );
}
