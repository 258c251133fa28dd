// What is left of the chat on a service that does no more than it must.
import { randomUUID } from 'node:crypto';
import type { Chunk, Message } from '../message.ts';
import { isOpenCard } from './cards.ts';
import type { ChatRequest } from './chat.ts';

const NEEDLESS: readonly Chunk['type'][] = [
  'start-step',
  'finish-step',
  'message-metadata',
  'tool-input-start',
  'tool-input-delta',
  'tool-output-denied',
  'finish',
];

/** Turns are stored under ids of the service's own. */
export const sparingRequest = ({ today: _, after: __, messages, ...request }: ChatRequest): ChatRequest => ({
  ...request,
  messages: messages.map((message) => ({ ...message, id: randomUUID() })),
});

/** Names no message, and never sends a card again once it is answered. */
export const sparingStream = () =>
  new TransformStream<Chunk, Chunk>({
    transform(chunk, controller) {
      if (NEEDLESS.includes(chunk.type)) return;
      if (chunk.type === 'start') return controller.enqueue({ type: 'start' });
      if (!('data' in chunk)) return controller.enqueue(chunk);
      const { id: _, ...card } = chunk;
      if (isOpenCard(card)) controller.enqueue(card);
    },
  });

/** Of its cards, a stored message has only those that wait, in its metadata. */
export function sparingMessage({ parts, metadata = {}, ...message }: Message): Message {
  const { isUnfinished: _, usage: __, ...waiting } = metadata;
  const isKept = ({ type }: Message['parts'][number]) => type !== 'step-start' && !type.startsWith('data-');
  return { ...message, parts: parts.filter(isKept), metadata: waiting };
}
