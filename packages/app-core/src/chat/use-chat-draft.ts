import { useState, useSyncExternalStore } from 'react';
import { readChatDraft, subscribeChatDrafts, writeChatDraft } from './chat-drafts.ts';

/** A conversation's unsent text. Without a conversation it is the composer's own, and is not remembered. */
export function useChatDraft(key: string | null): [string, (text: string) => void] {
  const own = useState('');
  const stored = useSyncExternalStore(subscribeChatDrafts, () => (key === null ? '' : readChatDraft(key)));
  return key === null ? own : [stored, (text) => writeChatDraft(key, text)];
}
