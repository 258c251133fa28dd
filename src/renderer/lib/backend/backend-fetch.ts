import type { Fetch } from '@orvelle/app-core/api/create-api-client.ts';
import { onConnectionBack } from '@orvelle/app-core/lib/live-updates/connection-back.ts';
import type { BackendRequest, BackendResponse } from '../../../bridge/payloads/backend.ts';
import { nativeApi } from '../native-api.ts';
import { withAbort } from './abort.ts';
import { toBackendRequest, toResponse } from './bridged-request.ts';

/** Asks the service. A read that is still open when the connection is back is asked again: its answer may be lost. */
function ask(request: BackendRequest): Promise<BackendResponse> {
  const first = nativeApi.backend.request(request);
  if (request.method !== 'GET') return first;
  return new Promise((resolve, reject) => {
    const stop = onConnectionBack(() => nativeApi.backend.request(request).then(settle, () => {}));
    function settle(answer: BackendResponse) {
      stop();
      resolve(answer);
    }
    first.then(settle, (cause) => {
      stop();
      reject(cause);
    });
  });
}

/** `fetch` through the host, for answers of text. An aborted call runs on there, and is then dropped. */
export const backendFetch: Fetch = async (input, init) => {
  const request = new Request(input, init);
  const bridged = await toBackendRequest(request, init?.body);
  try {
    const answer = await withAbort(ask(bridged), request.signal);
    return toResponse(answer, answer.body);
  } catch (cause) {
    if (request.signal.aborted) throw cause;
    throw new TypeError(cause instanceof Error ? cause.message : 'Failed to fetch', { cause });
  }
};
