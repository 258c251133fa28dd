// What was typed and not sent, by conversation. In memory only.
import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';

export const MAX_DRAFTS = 64;

/** The least recently written comes first. */
const drafts = new Map<string, string>();
const changes = createEmitter();

export const readChatDraft = (key: string) => drafts.get(key) ?? '';

export function writeChatDraft(key: string, text: string) {
  drafts.delete(key);
  if (text !== '') drafts.set(key, text);
  const [oldest] = drafts.keys();
  if (oldest !== undefined && drafts.size > MAX_DRAFTS) drafts.delete(oldest);
  changes.publish();
}

/** Hears of a write to any draft. A composer reads its own again, and is drawn only if that has changed. */
export const subscribeChatDrafts = changes.subscribe;

/** Puts a prepared text below what the reader has typed. A second press does not repeat it. */
export function addToChatDraft(key: string, text: string) {
  const typed = readChatDraft(key).trimEnd();
  if (typed === '') writeChatDraft(key, text);
  else if (!typed.endsWith(text.trimEnd())) writeChatDraft(key, `${typed}\n${text}`);
}
