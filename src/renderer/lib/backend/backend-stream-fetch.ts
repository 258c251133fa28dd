import type { Fetch } from '@orvelle/app-core/api/create-api-client.ts';
import type { BackendRequest } from '../../../bridge/payloads/backend.ts';
import { nativeApi } from '../native-api.ts';
import { abortReason } from './abort.ts';
import { toBackendRequest, toResponse } from './bridged-request.ts';

/** `fetch` through the host, with a body that arrives as it is written. An abort ends the host's call too. */
export const backendStreamFetch: Fetch = async (input, init) => {
  const request = new Request(input, init);
  const bridged = await toBackendRequest(request);
  // The caller's own signal: the request's copy follows it only for as long as the request object is kept.
  return openStream(bridged, init?.signal ?? (input instanceof Request ? input : request).signal);
};

function openStream(request: BackendRequest, signal: AbortSignal): Promise<Response> {
  if (signal.aborted) throw abortReason(signal);
  const head = Promise.withResolvers<Response>();
  let hasHead = false;
  let writer: ReadableStreamDefaultController<Uint8Array>;
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      writer = controller;
    },
    cancel: () => end(),
  });

  function end() {
    signal.removeEventListener('abort', onAbort);
    abortInHost();
  }
  function fail(reason: unknown) {
    end();
    writer.error(reason);
    head.reject(reason);
  }
  const onAbort = () => fail(abortReason(signal));

  const abortInHost = nativeApi.backend.stream(request, {
    onHead(answer) {
      if (hasHead) return;
      hasHead = true;
      try {
        head.resolve(toResponse(answer, body));
      } catch (cause) {
        fail(new TypeError('Failed to fetch', { cause })); // a status that no response can have
      }
    },
    onChunk: (chunk) => writer.enqueue(chunk),
    onDone() {
      end();
      writer.close();
      if (!hasHead) head.reject(new TypeError('the backend ended the response before sending a status'));
    },
    onError: ({ message }) => fail(new TypeError(message)),
  });
  signal.addEventListener('abort', onAbort);
  return head.promise;
}
