import type { Context } from 'hono';
import { HTTPException } from 'hono/http-exception';
import type { ContentfulStatusCode } from 'hono/utils/http-status';
import { logFault } from './log-fault.ts';

interface RefusalExtras {
  /**
   * A message key, for the screens that translate `error`. The others show it, so it
   * defaults to the sentence.
   */
  error?: string;
  details?: Record<string, unknown>;
  /** Further members at the top level of the answer, such as `reason` or `inFlight`. */
  fields?: Record<string, unknown>;
}

/** Thrown anywhere under a route, it becomes the answer `{ code, error, message, details }`. */
export class Refusal extends Error {
  readonly status: ContentfulStatusCode;
  readonly code: string;
  readonly extras: RefusalExtras;

  constructor(status: ContentfulStatusCode, code: string, message: string, extras: RefusalExtras = {}) {
    super(message);
    this.status = status;
    this.code = code;
    this.extras = extras;
  }
}

export const unauthorized = () => new Refusal(401, 'UNAUTHORIZED', 'Sign in to continue.');

export const serverFault = () => new Refusal(500, 'INTERNAL_ERROR', 'Something went wrong on our side.');

const WEALTH_REFUSALS = {
  validation: [400, 'We could not understand some of that.'],
  forbidden: [403, 'You can view this but not change it.'],
  not_found: [404, 'We could not find that.'],
  duplicate: [409, 'A very similar holding already exists.'],
  conflict: [409, 'That change conflicts with an earlier one.'],
  superseded: [409, 'A later change already built on that one.'],
  workspace_changed: [
    409,
    'This screen was showing another workspace, so nothing was saved. It now shows the workspace you are in.',
  ],
} as const;

/** A refusal under a "wealth.errors." key, with its general sentence unless a closer one is given. */
export function wealthRefusal(
  reason: keyof typeof WEALTH_REFUSALS,
  message?: string,
  details?: RefusalExtras['details'],
) {
  const [status, general] = WEALTH_REFUSALS[reason];
  return new Refusal(status, reason.toUpperCase(), message ?? general, {
    error: `wealth.errors.${reason}`,
    details,
  });
}

/** What was typed or sent can't be taken, and the sentence says why. */
export const invalid = (sentence: string) => wealthRefusal('validation', sentence);

/** The error handler of the whole service. */
export function answerError(error: Error, c: Context) {
  const { status, code, message, extras } = asRefusal(error);
  return c.json(
    { ...extras.fields, code, error: extras.error ?? message, message, details: extras.details },
    status,
  );
}

function asRefusal(error: Error) {
  if (error instanceof Refusal) return error;
  if (error instanceof HTTPException)
    return new Refusal(error.status, 'REFUSED', error.message || 'That request was refused.');
  logFault('A request failed.', error);
  return serverFault();
}
