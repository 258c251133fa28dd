import { setTimeout as sleep } from 'node:timers/promises';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import { app, type Event } from 'electron';
import { productTools } from '../agents/tools/product-tools.ts';
import { changesActiveOrganization } from '../backend/active-organization.ts';
import { pinBackendRequest, pinBackendUpload, withoutQuery } from '../backend/backend-request.ts';
import { createBackendStreamRegistry } from '../backend/backend-stream.ts';
import { performBackendFetch, performBackendUpload } from '../backend/backend-transport.ts';
import { backendOrigin } from '../backend-origin.ts';
import { type CallHandlers, handler, type MessageListeners } from './handle.ts';
import { frameSender, onPageGone, parseStreamCancel, parseStreamStart, streamKey } from './streams.ts';

/**
 * How long the end of the application waits for a service that doesn't answer. A change arrives in that time over a
 * new connection, too. Longer would be felt: whoever starts the application again meanwhile gets no window.
 */
const LAST_ANSWER_MS = 1_000;

const streams = createBackendStreamRegistry(backendOrigin);
/** The changes that the service has not answered yet. */
const openChanges = new Set<Promise<unknown>>();

/**
 * Lets the service have the last changes before the process ends. A field that is saved on leaving it may be left
 * only as the last window closes.
 */
export function finishChanges(willQuit: Event) {
  if (openChanges.size === 0) return;
  willQuit.preventDefault();
  void Promise.race([Promise.allSettled(openChanges), sleep(LAST_ANSWER_MS)]).then(() => app.exit());
}

export const backendCalls = {
  'backend:request': handler(
    ([init], label) => pinBackendRequest(init, backendOrigin(), label),
    async ({ url, init }) => {
      const asked = performBackendFetch(url, init);
      if (init.method !== 'GET') openChanges.add(asked);
      const answer = await asked.finally(() => openChanges.delete(asked));
      if (changesActiveOrganization(init, answer.status)) void productTools.rescope();
      return answer;
    },
  ),
  'backend:upload': handler(
    ([init], label) => pinBackendUpload(init, backendOrigin(), label),
    ({ url, init }) => performBackendUpload(url, init),
  ),
} satisfies Partial<CallHandlers>;

export const backendMessages = {
  'backend:stream'(message, page) {
    const start = parseStreamStart(message);
    if (!start) return;
    const key = streamKey(page, start.id);
    const sendFrame = frameSender(page, 'backend', start.id);
    // A chat turn runs to its end even when its page has gone. The live stream has no end, so it is cancelled
    // then: its heartbeat would hold it for ever.
    const stopWatching = isLiveStream(start.request)
      ? onPageGone(page, () => streams.cancel(key))
      : undefined;
    streams.start(key, start.request, (frame) => {
      if (frame.kind === 'done' || frame.kind === 'error') stopWatching?.();
      sendFrame(frame);
    });
  },

  'backend:stream-cancel'(message, page) {
    const cancel = parseStreamCancel(message);
    if (cancel) streams.cancel(streamKey(page, cancel.id));
  },
} satisfies Partial<MessageListeners>;

const isLiveStream = (request: unknown) =>
  isRecord(request) &&
  typeof request.path === 'string' &&
  withoutQuery(request.path).endsWith('/live/stream');
