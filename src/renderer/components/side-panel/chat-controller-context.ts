import type { ChatController } from '@orvelle/app-core/chat/controller/controller-types.ts';
import { useProvided } from '@orvelle/app-core/hooks/use-provided.ts';
import { createContext, use } from 'react';

/** Holds a controller only in a build with agents. Its readers are drawn again while an answer streams. */
export const ChatControllerContext = createContext<ChatController | null>(null);

export const useOptionalChatControllerContext = () => use(ChatControllerContext);

export const useChatControllerContext = () =>
  useProvided(ChatControllerContext, 'useChatControllerContext must be used within a ChatShellProvider');
