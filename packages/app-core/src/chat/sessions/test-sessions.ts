import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import type { StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import type { PageSeams } from '../prefs/chat-prefs.ts';

/** For tests: a page's storage and bus, in memory. */
export function memorySeams(items = new Map<string, string>()): Required<PageSeams> {
  const listeners = new Set<{ topic: string; handler(detail: unknown): void }>();
  return {
    storage: {
      getItem: (key) => items.get(key) ?? null,
      setItem: (key, value) => void items.set(key, value),
      removeItem: (key) => void items.delete(key),
    },
    broadcast: {
      publish(topic, detail) {
        for (const listener of listeners) if (listener.topic === topic) listener.handler(detail);
      },
      subscribe(topic, handler) {
        const listener = { topic, handler };
        listeners.add(listener);
        return () => void listeners.delete(listener);
      },
    },
  };
}

export const textTurn = (
  role: ChatViewMessage['role'],
  text: string,
  id: string = crypto.randomUUID(),
): ChatViewMessage => ({
  id,
  role,
  parts: [{ kind: 'text', text }],
});

export const storedSession = (id: string, more: Partial<StoredChatSession> = {}): StoredChatSession => ({
  id,
  title: `About ${id}`,
  updatedAt: 1,
  modelKey: 'platform::m',
  messages: [textTurn('user', `${id}?`), textTurn('assistant', `${id}!`)],
  ...more,
});
