import type { OpenStream } from '../../../bridge/native-api.ts';
import type { BackendRequest } from '../../../bridge/payloads/backend.ts';
import { abortReason } from './abort.ts';
import { toResponse } from './bridged-request.ts';

/** A call through the host, with a body that arrives as it is written. An abort ends the host's call too. */
export function bridgedStream(
  open: OpenStream<BackendRequest>,
  request: BackendRequest,
  signal = new AbortController().signal,
): Promise<Response> {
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

  const abortInHost = open(request, {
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
