// These calls don't use Node's own `fetch`: it adds fetch metadata, by which the service tells a page from a
// native client. See https://github.com/nodejs/undici/issues/1305.
import { messageOf } from '@orvelle/agent-core/message-of.ts';
import type { Dispatcher } from 'undici';
import type { ResponseHead } from '../../bridge/payloads/backend.ts';
import { headerRecord } from './backend-headers.ts';

const BACKEND_TIMEOUT_MESSAGE = 'The backend did not answer in time';

let client: ReturnType<typeof openClient> | undefined;

/**
 * Compiling the library keeps the host's thread busy. The host calls this while Electron starts, since a
 * moment later that thread has to answer the browser, and the first page would wait.
 */
export const loadHttpClient = () => {
  client ??= openClient();
  return client;
};

async function openClient() {
  const { Agent, FormData, request } = await import('undici');
  // The library's own dispatcher. The global one may belong to Node's older copy of the library, which can't
  // send this version's forms, see https://github.com/nodejs/undici/issues/5520. Without these timeouts a
  // call's signal is its only deadline. The default ones would end a long run after five minutes.
  const dispatcher = new Agent({ headersTimeout: 0, bodyTimeout: 0 });
  return { FormData, request, dispatcher };
}

export type BackendCall = Pick<Dispatcher.RequestOptions, 'method' | 'headers' | 'body'>;

/**
 * Resolves with the head, whatever its status. A redirect is refused:
 * it could carry the bearer to another host.
 */
export async function callBackend(url: string, { method, headers, body }: BackendCall, signal: AbortSignal) {
  const { request, dispatcher } = await loadHttpClient();
  const answer = await request(url, { method, headers, body, signal, dispatcher });
  const { statusCode: status, statusText } = answer;
  if (status >= 300 && status < 400 && status !== 304) {
    void answer.body.dump({ limit: 0 }).catch(() => {});
    throw new Error('fetch failed', { cause: new Error('unexpected redirect') });
  }
  const head: ResponseHead = { status, statusText, headers: headerRecord(answer.headers) };
  return { head, body: answer.body };
}

export const isSuccess = (status: number) => status >= 200 && status <= 299;

/** Describes the failure, never the request, so no bearer can be in it. */
export const failureText = (failure: unknown, signal: AbortSignal) =>
  timedOut(signal) ? BACKEND_TIMEOUT_MESSAGE : messageOf(failure);

const timedOut = ({ reason }: AbortSignal) => reason instanceof Error && reason.name === 'TimeoutError';
