// All that the chat takes from the agent runtime. This build connects none: no CLIs, no stored chats, no runs.
import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import { LocalDriveUnavailableError } from '@orvelle/app-core/chat/errors/local-drive-errors.ts';
import type { ChatBackend, ChatBackendStore } from '@orvelle/app-core/chat/lanes/chat-backend.ts';
import type { CliSource } from '@orvelle/app-core/chat/models/model-roster.ts';
import type { ChatSessionStore } from '@orvelle/app-core/chat/sessions/chat-session-store.ts';
import { createStore } from 'zustand';

export const localClis: CliSource = { tools: async () => [], models: async () => [] };

/** It never fails: that would keep every list incomplete, and fail the delete of an unlisted chat. */
export const localChatStore: ChatSessionStore = {
  list: async () => [],
  read: async () => null,
  async save() {},
  async delete() {},
  async rename() {},
};

/** Only a key that another build has stored leads here. Its turn stays on screen, refused. */
export function createLocalLane(): ChatBackendStore {
  const lane = createStore<ChatBackend>((set, get) => {
    const restore = (messages: readonly ChatViewMessage[]) =>
      set({ messages, status: 'idle', lastError: null });
    return {
      messages: [],
      status: 'idle',
      lastError: null,
      contextUsage: null,
      send(text) {
        const turn: ChatViewMessage = {
          id: crypto.randomUUID(),
          role: 'user',
          parts: [{ kind: 'text', text }],
        };
        set({
          messages: [...get().messages, turn],
          status: 'error',
          lastError: new LocalDriveUnavailableError(),
        });
      },
      stop() {},
      restore,
      clear: () => restore([]),
      reset: () => restore([]),
      compact: async () => 'skipped',
    };
  });
  return { getState: lane.getState, subscribe: lane.subscribe, setRoute() {} };
}
