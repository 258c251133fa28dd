// A local conversation has two writers: the window, and the runtime, which finishes turns that were left.
// Both store a turn under the ids that the window gave it.
import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import { viewText } from '../messages/view-text.ts';

type Messages = readonly ChatViewMessage[];

/** Takes the stored copy of an interrupted answer if the runtime has finished the turn, or has more of it. */
const withFullerCopies = (messages: Messages, stored: Messages): Messages =>
  messages.map((message) => {
    const copy = message.interrupted && stored.find(({ id }) => id === message.id);
    return copy && (!copy.interrupted || viewText(copy).length > viewText(message).length) ? copy : message;
  });

/** What only the store has goes to its place there, ahead of what only the window has: it happened first. */
export function mergeStoredTranscript(
  stored: Messages | null | undefined,
  held: Messages,
): ChatViewMessage[] {
  const merged = [...withFullerCopies(held, stored ?? [])];
  const heldIds = new Set(held.map(({ id }) => id));
  stored?.forEach((message, index) => {
    if (heldIds.has(message.id)) return;
    const previous = merged.findIndex(({ id }) => id === stored[index - 1]?.id);
    merged.splice(previous + 1, 0, message);
  });
  return merged;
}
