import type { ServerResponse } from 'node:http';
import { setTimeout as sleep } from 'node:timers/promises';
import type { LanguageModelV4 } from '@ai-sdk/provider';
import { wrapLanguageModel } from 'ai';
import { z } from 'zod';
import type { Chunk } from '../message.ts';

export const chatSwitchesSchema = z.strictObject({
  /** The model waits that long before each word. */
  pauseMs: z.int().min(0).max(600_000).optional(),
  /** The connection breaks after that many words of the answer. */
  cutAfterWords: z.int().min(0).optional(),
  /** The key of the model that answers, whichever was asked for. */
  fallbackModel: z.string().optional(),
  /** Only what a client may count on is sent, stored and understood. */
  isSparing: z.boolean().optional(),
});

/** What the control route may do to the chat's answers. */
export type ChatSwitches = z.output<typeof chatSwitchesSchema>;

/**
 * Slows the model itself, and not only the stream to the page. A Stop then comes in time to
 * prevent the next call.
 */
export const slowed = (model: LanguageModelV4, pauseMs: number) =>
  wrapLanguageModel({
    model,
    middleware: {
      async wrapStream({ doStream, params: { abortSignal: signal } }) {
        const { stream, ...rest } = await doStream();
        const pausing = new TransformStream({
          async transform(part, controller) {
            if (part.type === 'text-delta' || part.type === 'tool-call') await sleep(pauseMs, 0, { signal });
            controller.enqueue(part);
          },
        });
        return { ...rest, stream: stream.pipeThrough(pausing) };
      },
    },
  });

/** Gives the server time to send what it has written so far. */
const DRAIN_MS = 25;

/** Breaks the connection after that many words. An answer with fewer words is cut just before its end. */
export function cutAfter(words: number, connection: ServerResponse) {
  let left = words;
  return new TransformStream<Chunk, Chunk>({
    async transform(chunk, controller) {
      if (chunk.type === 'text-delta') left -= 1;
      if (left >= 0 && chunk.type !== 'finish') return controller.enqueue(chunk);
      await sleep(DRAIN_MS);
      connection.socket?.destroySoon();
      // The connection has to break first. If the stream ended, the answer would end in good order.
      if (!connection.closed) await new Promise((resolve) => connection.once('close', resolve));
      controller.terminate();
    },
  });
}
