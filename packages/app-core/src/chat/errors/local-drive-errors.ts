// The two ways in which the local runtime's API fails. Neither error ever contains the bearer token.
import { SentenceError } from '@orvelle/utils/helpers/error-message.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import { safeJson } from '@orvelle/utils/helpers/safe-json.ts';

/** The runtime may have restarted. The caller can make sure that it runs, and try again. */
export class LocalDriveUnavailableError extends Error {
  override readonly name = 'LocalDriveUnavailableError';
  constructor() {
    super('The local runner drive server is unavailable');
  }
}

/** The account of a coding CLI has refused it, so the person has to sign in again. */
export class CliSignedOutError extends SentenceError {}

const SERVER_FAULT = 500;

export class LocalDriveRequestError extends Error {
  override readonly name = 'LocalDriveRequestError';
  readonly status: number;
  /** The run that already holds the conversation, when the answer names one. */
  declare readonly runId?: string;
  /** The runtime's own words, if they are meant for the person. */
  readonly sentence: string | null;
  constructor(message: string, status: number, runId?: string, sentence: string | null = message) {
    super(message);
    this.status = status;
    this.sentence = sentence;
    if (runId !== undefined) this.runId = runId;
  }
}

export const ok = (status: number) => status >= 200 && status < 300;

function textField(body: string, name: string): string | undefined {
  const parsed = safeJson(body);
  return isRecord(parsed) && typeof parsed[name] === 'string' ? parsed[name] : undefined;
}

/** Tells a route's own 404 from the bare one with which the runtime refuses an outdated bearer token. */
export const hasErrorField = (body: string) => textField(body, 'error') !== undefined;

/** The error for an answer that is not `ok`. */
export function localDriveError(status: number, body: string): Error {
  if (status === 404 && !hasErrorField(body)) return new LocalDriveUnavailableError();
  const said = textField(body, 'error') ?? null;
  const message = said ?? `local drive request failed with status ${status}`;
  // For a fault in the runtime itself, the text is technical and not meant for the person.
  const sentence = status === SERVER_FAULT ? null : said;
  return new LocalDriveRequestError(message, status, textField(body, 'runId'), sentence);
}

export const conflictingRunId = (error: unknown): string | null =>
  (error instanceof LocalDriveRequestError && error.status === 409 && error.runId) || null;

/** Whether the caller has cancelled the request, which must not be taken for a restart of the runtime. */
export const isAbortError = (error: unknown) =>
  (error instanceof Error || error instanceof DOMException) && error.name === 'AbortError';
