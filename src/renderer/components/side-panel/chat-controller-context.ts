import type { ChatController } from '@orvelle/app-core/chat/controller/controller-types.ts';
import { useProvided } from '@orvelle/app-core/hooks/use-provided.ts';
import { createContext, use } from 'react';
import { createStore, type StoreApi, useStore } from 'zustand';

/** Holds null until the controller has loaded, and for good in a build without agents. */
export type ChatControllerStore = StoreApi<ChatController | null>;

export const createChatControllerStore = (): ChatControllerStore => createStore(() => null);

const NO_CONTROLLER = createChatControllerStore();

/** A store, not the controller: a value that changed with every word would make React search the whole page. */
export const ChatControllerContext = createContext<ChatControllerStore | null>(null);

export const useChatControllerStore = () => use(ChatControllerContext) ?? NO_CONTROLLER;

/** Its readers are drawn again while an answer streams. */
export const useOptionalChatControllerContext = () => useStore(useChatControllerStore());

/** For whoever is mounted only once `useHasChatController` says so. */
export function useChatControllerContext(): ChatController {
  const message = 'useChatControllerContext must be used within a ChatShellProvider';
  const controller = useStore(useProvided(ChatControllerContext, message));
  if (!controller) throw new Error(message);
  return controller;
}

export const useHasChatController = () => useStore(useChatControllerStore(), (chat) => chat !== null);

/** At once, or as soon as the controller has loaded. */
export function withChatController(store: ChatControllerStore, act: (chat: ChatController) => void) {
  const loaded = store.getState();
  if (loaded) return act(loaded);
  const unsubscribe = store.subscribe((chat) => {
    if (!chat) return;
    unsubscribe();
    act(chat);
  });
}
