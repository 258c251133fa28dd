import type { ModelKey } from '@orvelle/runner-protocol/model-key.ts';
import type { ChatViewMessage } from './chat-view-message.ts';
import { isText, memberOf } from './streamed-message.ts';

/** A conversation, in the same form in every store. */
export interface StoredChatSession {
  id: string;
  /** Empty while the conversation has no title. */
  title: string;
  /** Milliseconds since the epoch. */
  updatedAt: number;
  /** The model that the last message went to. */
  modelKey: ModelKey | null;
  /** Oldest first. It may be empty where conversations are only listed. */
  messages: readonly ChatViewMessage[];
  /** Whether the service is still writing the last answer. */
  isAnswering?: boolean;
}

/** Tests only the messages' outline, not their parts. */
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
