import { errorCode } from './json-file.ts';

/** Describes a failure by its messages alone, so nothing of a request can be in it. */
export function messageOf(error: unknown): string {
  try {
    if (!(error instanceof Error)) return String(error);
    if (errorCode(error) === 'ENOSPC') return 'The disk of this device is full.';
    // A host with several addresses fails once for each, in an error that says nothing itself.
    if (error instanceof AggregateError && !error.message) return error.errors.map(messageOf).join(', ');
    return error.cause instanceof Error && error.cause.message
      ? `${error.message}: ${error.cause.message}`
      : error.message;
  } catch {
    return 'unknown error'; // not everything that can be thrown has a text
  }
}
