import { useProvided } from '@orvelle/app-core/hooks/use-provided.ts';
import { createContext } from 'react';

export interface ChatSessionSummary {
  id: string;
  title: string;
  /** In epoch milliseconds. */
  updatedAt: number;
}

/** What the shell reads of the chat that the page and the side panel share. */
export interface ChatController {
  sessions: readonly ChatSessionSummary[];
  /** The open conversation, which may not be stored yet. */
  activeSessionId: string;
  handleNewSession(): void;
  handleSelectSession(id: string): Promise<void>;
}

/** Holds a controller only in a build with agents. */
export const ChatControllerContext = createContext<ChatController | null>(null);

export const useChatControllerContext = () =>
  useProvided(ChatControllerContext, 'useChatControllerContext must be used within a ChatShellProvider');
