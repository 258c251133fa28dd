import { Blob } from 'node:buffer';
import { promisify } from 'node:util';
import { gunzip } from 'node:zlib';
import { deadlineSignal } from '@orvelle/utils/deadline-signal.ts';
import type {
  BackendRequest,
  BackendResponse,
  BackendUpload,
  ResponseHead,
} from '../../bridge/payloads/backend.ts';
import { log } from '../log.ts';
import { type BackendCall, callBackend, failureText, loadHttpClient } from './backend-call.ts';
import { outboundHeaders } from './backend-headers.ts';
import { withoutQuery } from './backend-request.ts';

const BACKEND_REQUEST_TIMEOUT_MS = 120_000;

/** Routes that hold their answer back while the work runs. */
const LONG_RUNNING_BACKEND_ROUTES = [{ pattern: /\/ai\/automations\/[^/]+\/run$/, timeoutMs: 3_600_000 }];

export function backendRequestTimeoutMs(path: string): number {
  const route = withoutQuery(path);
  const longRunning = LONG_RUNNING_BACKEND_ROUTES.find(({ pattern }) => pattern.test(route));
  return longRunning?.timeoutMs ?? BACKEND_REQUEST_TIMEOUT_MS;
}

/** Resolves for any status; rejects when no whole answer has come. */
export function performBackendFetch(
  url: string,
  { method, path, headers, body }: BackendRequest,
  timeoutMs = backendRequestTimeoutMs(path),
): Promise<BackendResponse> {
  return readWhole(url, { method, headers: outboundHeaders(headers), body }, timeoutMs, (message) =>
    log.error('backend request failed', method, withoutQuery(path), message),
  );
}

export async function performBackendUpload(
  url: string,
  { path, headers, fields, file }: BackendUpload,
  timeoutMs = BACKEND_REQUEST_TIMEOUT_MS,
): Promise<BackendResponse> {
  // The content type names the form's boundary, which only the HTTP client knows.
  const { 'content-type': _, ...outbound } = outboundHeaders(headers);
  const { FormData } = await loadHttpClient();
  const form = new FormData();
  form.append('file', new Blob([file.bytes], { type: file.type }), file.name);
  for (const [name, value] of Object.entries(fields)) form.append(name, value);
  return readWhole(url, { method: 'POST', headers: outbound, body: form }, timeoutMs, (message) =>
    log.error('backend upload failed', withoutQuery(path), message),
  );
}

async function readWhole(
  url: string,
  call: BackendCall & { headers: Record<string, string> },
  timeoutMs: number,
  logFailure: (message: string) => void,
) {
  const signal = deadlineSignal(timeoutMs);
  try {
    const headers = { ...call.headers, 'accept-encoding': 'gzip' };
    const { head, body } = await callBackend(url, { ...call, headers }, signal);
    if (/^(x-)?gzip$/i.test(head.headers['content-encoding'] ?? ''))
      return await unpacked(head, await body.bytes());
    return { ...head, body: await body.text() };
  } catch (cause) {
    const message = failureText(cause, signal);
    logFailure(message);
    throw new Error(message, { cause });
  }
}

/** Unpacks the body, and leaves out the headers that tell how it was packed. */
async function unpacked(head: ResponseHead, bytes: Uint8Array): Promise<BackendResponse> {
  const { 'content-encoding': _encoding, 'content-length': _length, ...headers } = head.headers;
  const plain = bytes.length > 0 ? await promisify(gunzip)(bytes) : bytes;
  return { ...head, headers, body: new TextDecoder().decode(plain) };
}
