import { useRef, useState, useSyncExternalStore } from 'react';
import { readChatDraft, subscribeChatDrafts, writeChatDraft } from './chat-drafts.ts';

/**
 * The text of a conversation's draft. Without a conversation it is the composer's own, and is not remembered. The
 * chat page and the hidden side panel share a draft. While a composer is `hidden` it keeps the text that it
 * last showed, so that a key press on the page does not draw the panel's composer too.
 */
export function useChatDraft(key: string | null, hidden = false): [string, (text: string) => void] {
  const own = useState('');
  const shown = useRef('');
  const stored = useSyncExternalStore(subscribeChatDrafts, () => {
    if (key !== null && !hidden) shown.current = readChatDraft(key);
    return shown.current;
  });
  return key === null ? own : [stored, (text) => writeChatDraft(key, text)];
}
