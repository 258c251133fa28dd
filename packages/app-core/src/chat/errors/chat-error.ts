import { SentenceError } from '@orvelle/utils/helpers/error-message.ts';
import { chatErrorBody, chatErrorFields } from './chat-error-body.ts';

/** "held" means that other running work is using the rest of the balance. */
const CREDIT_SHORTFALLS = ['exhausted', 'call_too_large', 'held'] as const;

type CreditShortfall = (typeof CREDIT_SHORTFALLS)[number];

export type ChatErrorClass =
  | { kind: 'insufficient_credits'; shortfall: CreditShortfall | null }
  | { kind: 'no_provider_key' }
  | { kind: 'ai_disabled' }
  | { kind: 'too_many_runs'; inFlight: number }
  | { kind: 'verbatim'; message: string }
  | { kind: 'generic' };

export interface ChatErrorTexts {
  creditsExhausted: string;
  creditsHeld: string;
  noCredits: string;
  tooManyRuns(count: number): string;
  noKey: string;
  disabled: string;
  generic: string;
}

type ChatError = { message: string };

const HELD_BALANCE_PHRASE = 'using the rest of your balance';
const BILLING_SHORTFALL_PATTERN = /Insufficient credits: have (-?\d+(?:\.\d+)?)/;
const TOO_MANY_RUNS_CODE = 'too_many_runs';
const CONCURRENT_RUNS_PATTERN = /Too many concurrent AI runs:\s*(\d+)/;

const SHORTFALL_PHRASES: readonly (readonly [string, CreditShortfall])[] = [
  [HELD_BALANCE_PHRASE, 'held'],
  ['out of credits', 'exhausted'],
  ['balance ran out', 'exhausted'],
  ['more credits than you have', 'call_too_large'],
  ['more than your balance', 'call_too_large'],
];

const wordedShortfall = (body: string) => SHORTFALL_PHRASES.find(([phrase]) => body.includes(phrase))?.[1];

const hasCode = (code: string) => (error: ChatError | null) =>
  error !== null && chatErrorFields(error).code === code;

/** Whether the service refused a message because it has it from an earlier try, and won't answer it twice. */
export const isAlreadySent = hasCode('ALREADY_SENT');

const THREAD_CHANGED = 'THREAD_CHANGED';

/** Whether the thread is not the one any more that the page shows. */
export const isThreadChanged = hasCode(THREAD_CHANGED);

/** What the service would answer to a turn, for a page that finds it out by itself. */
export const threadChanged = () =>
  new SentenceError(
    JSON.stringify({
      code: THREAD_CHANGED,
      error: 'This conversation was changed or deleted on another device.',
    }),
  );

/** Whether a card was answered that had been answered, or passed over, on another device. */
export const isNoLongerWaiting = hasCode('NOT_WAITING');

const isCreditShortfall = (value: unknown): value is CreditShortfall =>
  CREDIT_SHORTFALLS.some((shortfall) => shortfall === value);

function structuredShortfall(error: ChatError): CreditShortfall | null {
  const { reason } = chatErrorFields(error);
  return isCreditShortfall(reason) ? reason : null;
}

/** Which shortfall an error about credits reports. Null when nothing in it says so. */
function creditShortfall(error: ChatError, body: string): CreditShortfall | null {
  const named = structuredShortfall(error) ?? wordedShortfall(body);
  if (named) return named;
  const balance = BILLING_SHORTFALL_PATTERN.exec(body)?.[1];
  if (balance === undefined) return null;
  return Number(balance) > 0 ? 'call_too_large' : 'exhausted';
}

function structuredConcurrentRuns(error: ChatError): number | null {
  const { code, inFlight } = chatErrorFields(error);
  return code === TOO_MANY_RUNS_CODE && typeof inFlight === 'number' ? inFlight : null;
}

function wordedConcurrentRuns(body: string): number | null {
  const count = CONCURRENT_RUNS_PATTERN.exec(body)?.[1];
  return count === undefined ? null : Number(count);
}

/**
 * The text without what a model server is quoted as saying. Its "Insufficient credits" are not this
 * account's.
 */
const withoutQuotes = (body: string) => body.replace(/“[^”]*”/g, '');

/** An unknown error is shown as it is, so that the person can find out about a bad key or a quota. */
export function classifyChatError(error: ChatError): ChatErrorClass {
  const whole = chatErrorBody(error);
  const body = withoutQuotes(whole);
  const says = (phrase: string) => body.includes(phrase);
  if (says('Insufficient credits') || wordedShortfall(body)) {
    return { kind: 'insufficient_credits', shortfall: creditShortfall(error, body) };
  }
  if (says('no_provider_key') || (says('Missing ') && says('provider'))) return { kind: 'no_provider_key' };
  if (says('AI not enabled') || says('AI is not enabled')) return { kind: 'ai_disabled' };
  const inFlight = structuredConcurrentRuns(error) ?? wordedConcurrentRuns(body);
  if (inFlight !== null) return { kind: 'too_many_runs', inFlight };
  return whole ? { kind: 'verbatim', message: whole } : { kind: 'generic' };
}

export function chatErrorNoticeText(error: ChatError, text: ChatErrorTexts): string {
  const failure = classifyChatError(error);
  switch (failure.kind) {
    case 'insufficient_credits':
      if (failure.shortfall === 'exhausted') return text.creditsExhausted;
      return failure.shortfall === 'held' ? text.creditsHeld : text.noCredits;
    case 'too_many_runs':
      return text.tooManyRuns(failure.inFlight);
    case 'no_provider_key':
      return text.noKey;
    case 'ai_disabled':
      return text.disabled;
    case 'verbatim':
      return failure.message;
    case 'generic':
      return text.generic;
  }
}
