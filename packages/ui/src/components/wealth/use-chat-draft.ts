import { useWealthHost, type WealthChatSurface } from './host.tsx';

type ChatDock = Pick<WealthChatSurface, 'dockAvailable' | 'isOpen' | 'setOpen'>;

/** The ways to prepare a turn. Offer them only where `useWorkspaceAccess` says `canUseAi`. */
export const useChatDraftOpener = (): Omit<WealthChatSurface, keyof ChatDock> => useWealthHost().useChat();

/** For a screen that opens the chat unasked, and must know whether that would take the reader away. */
export const useChatSurface = (): ChatDock => useWealthHost().useChat();
