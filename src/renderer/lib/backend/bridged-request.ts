import type { BackendRequest, ResponseHead } from '../../../bridge/payloads/backend.ts';
import { abortReason } from './abort.ts';

const NULL_BODY_STATUSES = [204, 205, 304];

/** What the host needs of a request. The origin is left out: the host knows the only one that it calls. */
export async function toBackendRequest(request: Request, given?: BodyInit | null): Promise<BackendRequest> {
  const { method, signal } = request;
  if (signal.aborted) throw abortReason(signal);
  const { pathname, search } = new URL(request.url);
  // To read it back takes a moment. A page that is being loaded again has none, and lost what was typed last.
  const body = typeof given === 'string' ? given : await request.text();
  if (signal.aborted) throw abortReason(signal);
  return {
    method,
    path: pathname + search,
    headers: Object.fromEntries(request.headers),
    ...(body && { body }),
  };
}

export const toResponse = ({ status, statusText, headers }: ResponseHead, body: BodyInit) =>
  new Response(NULL_BODY_STATUSES.includes(status) ? null : body, { status, statusText, headers });
