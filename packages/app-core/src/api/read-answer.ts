import { fieldsOf, hasText } from '@orvelle/utils/helpers/records.ts';
import type { ApiResponse } from './route-tree.ts';

export const NOT_FOUND = 404;

/** The service answered, and said no. Any other error means that no answer came, or none that can be read. */
export class RefusalError extends Error {
  override name = 'RefusalError';
  readonly status: number;
  /** What to branch on, such as "WORKSPACE_CHANGED". A body without a `code` is known by its `error`. */
  readonly code: string | null;
  /** The body's `error`: a message key on the wealth routes, plain words elsewhere. */
  readonly reason: string | null;
  /** The service's own words for the reader. */
  readonly sentence: string | null;
  readonly details: Record<string, unknown>;

  constructor(status: number, body?: unknown, request = 'The service') {
    super(`${request} answered ${status}`);
    const { code, error, message, details } = fieldsOf(body);
    this.status = status;
    this.reason = textOf(error);
    this.code = textOf(code) ?? this.reason;
    this.sentence = textOf(message);
    this.details = fieldsOf(details);
  }
}

const textOf = (value: unknown) => (hasText(value) ? value : null);

/** Never rejects, and reads a copy, so the body stays the caller's. */
export async function readRefusal(response: Response, request?: string): Promise<RefusalError> {
  try {
    return new RefusalError(response.status, await response.clone().json(), request);
  } catch {
    return new RefusalError(response.status, null, request);
  }
}

/** The body of a success. Anything else throws, as the query cache wants it. */
export async function readAnswer<Answer>(
  call: ApiResponse<Answer> | Promise<ApiResponse<Answer>>,
): Promise<Answer> {
  const response = await call;
  if (!response.ok) throw await readRefusal(response);
  return response.json();
}

/** Null for a refusal. No answer at all still rejects. */
export async function readIfServed<Answer>(call: Promise<ApiResponse<Answer>>) {
  const response = await call;
  return response.ok ? response.json() : null;
}

/** An error fails the read whatever its status, so that it never takes the place of good figures. */
export async function readErrorless<Answer extends object>(
  path: string,
  response: ApiResponse<Answer>,
): Promise<Answer> {
  if (!response.ok) throw await readRefusal(response, `GET ${path}`);
  const body = await response.json();
  if ('error' in body) throw new Error(`GET ${path} answered an error body`);
  return body;
}

export const isNotFound = (error: unknown) => error instanceof RefusalError && error.status === NOT_FOUND;

/** A refusal changed nothing. Any other failure may have. */
export const isRefused = (error: unknown): error is RefusalError =>
  error instanceof RefusalError && error.status < 500;
