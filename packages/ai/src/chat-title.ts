// Page, stores and runtime tell a placeholder from a chosen title by deriving it again, so all use this.
import type { ChatViewMessage } from './chat-view-message.ts';

const MAX_TITLE = 200;

export function deriveTitleFromText(text: string): string {
  const title = text.trim();
  return title.length > MAX_TITLE ? `${title.slice(0, MAX_TITLE).trimEnd()}...` : title;
}

/** Only the first user turn counts, even if it has no text. */
export function deriveTitle(messages: readonly ChatViewMessage[]): string {
  const parts = messages.find(({ role }) => role === 'user')?.parts ?? [];
  return deriveTitleFromText(parts.flatMap((part) => (part.kind === 'text' ? part.text : [])).join(' '));
}
