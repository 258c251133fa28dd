import type { IncomingHttpHeaders } from 'node:http';
import { type Dispatcher, request } from 'undici';
import type { BackendRequest, BackendResponse } from '../bridge/payloads/backend.ts';
import {
  BridgeValidationError,
  requireNonEmptyString,
  requireRecord,
  requireString,
  requireStringRecord,
} from './ipc-guards.ts';

export const BACKEND_REQUEST_MAX_BYTES = 8_388_608;
export const BACKEND_REQUEST_TIMEOUT_MS = 120_000;
export const BACKEND_TIMEOUT_MESSAGE = 'The backend did not answer in time';

/** The only request headers sent on. An origin among them would make the service treat us as a foreign page. */
const FORWARDED_REQUEST_HEADERS = [
  'authorization',
  'content-type',
  'accept',
  'x-live-origin',
  'x-workspace-id',
];

export function validateBackendRequest(value: unknown, label: string): BackendRequest {
  const input = requireRecord(value, label);
  const method = requireNonEmptyString(input.method, `${label}.method`);
  const path = requireNonEmptyString(input.path, `${label}.path`);
  const headers = requireStringRecord(input.headers, `${label}.headers`);
  if (input.body === undefined) return { method, path, headers };
  const body = requireString(input.body, `${label}.body`);
  if (Buffer.byteLength(body) > BACKEND_REQUEST_MAX_BYTES) {
    throw new BridgeValidationError(`${label}.body exceeds the ${BACKEND_REQUEST_MAX_BYTES}-byte limit`);
  }
  return { method, path, headers, body };
}

export function composeBackendUrl(allowedOrigin: string, path: string): string {
  const url = URL.parse(path, allowedOrigin);
  if (!url) throw new BridgeValidationError('backend request path is not a valid path');
  if (url.origin !== allowedOrigin) {
    throw new BridgeValidationError('backend request path must stay on the backend origin');
  }
  return url.href;
}

export type PinnedRequest = { url: string; init: BackendRequest };

/** Checked and bound to the service in one step, so that a refused call leaves nothing half done. */
export function pinBackendRequest(value: unknown, allowedOrigin: string, label: string): PinnedRequest {
  const init = validateBackendRequest(value, label);
  return { url: composeBackendUrl(allowedOrigin, init.path), init };
}

/** Resolves for any status. A redirect is refused: following it could carry the bearer to another host. */
export async function performBackendFetch(
  url: string,
  init: BackendRequest,
  timeoutMs = BACKEND_REQUEST_TIMEOUT_MS,
): Promise<BackendResponse> {
  const signal = AbortSignal.timeout(timeoutMs);
  try {
    const answer = await request(url, {
      method: init.method as Dispatcher.HttpMethod,
      headers: pickForwardedHeaders(init.headers),
      body: init.body,
      signal,
    });
    const body = await answer.body.text();
    if (answer.statusCode >= 300 && answer.statusCode < 400) throw new Error('unexpected redirect');
    return {
      status: answer.statusCode,
      statusText: answer.statusText,
      headers: headerRecord(answer.headers),
      body,
    };
  } catch (cause) {
    const message = signal.aborted ? BACKEND_TIMEOUT_MESSAGE : messageOf(cause);
    console.error('backend request failed', init.method, init.path.replace(/[?#].*$/s, ''), message);
    throw new Error(message, { cause });
  }
}

function pickForwardedHeaders(headers: Record<string, string>): Record<string, string> {
  const named = Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value] as const);
  return Object.fromEntries(named.filter(([name]) => FORWARDED_REQUEST_HEADERS.includes(name)));
}

const headerRecord = (headers: IncomingHttpHeaders): Record<string, string> =>
  Object.fromEntries(Object.entries(headers).map(([name, value]) => [name, [value ?? ''].flat().join(', ')]));

function messageOf(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  return error.cause instanceof Error && error.cause.message
    ? `${error.message}: ${error.cause.message}`
    : error.message;
}
