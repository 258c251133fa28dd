import type { FilePart } from '@orvelle/ai/streamed-message.ts';

/** A turn that waits behind the running one. It is never stored. */
export interface QueuedTurn {
  id: string;
  text: string;
  /** Only when it has any. */
  files?: readonly FilePart[];
  /** The message id that these words went out under. They may have arrived although their answer did not. */
  sentAs?: string;
}

type Queue = readonly QueuedTurn[];

/** A turn that has left the queue is not brought back: it would go out twice. */
export const withQueuedText = (queue: Queue, id: string, text: string): Queue =>
  queue.map((turn) => (turn.id === id && turn.text !== text ? { ...turn, text, sentAs: undefined } : turn));

/** Puts a turn back where it was taken from, once. */
export const withQueuedAt = (queue: Queue, entry: QueuedTurn, index: number): Queue =>
  queue.some(({ id }) => id === entry.id) ? queue : queue.toSpliced(Math.max(0, index), 0, entry);

export const withoutQueued = (queue: Queue, id: string): Queue => queue.filter((turn) => turn.id !== id);
