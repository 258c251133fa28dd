// What a call's arguments and result add to its sentence. A shape that is not expected adds nothing.
import { memberOf } from '@orvelle/ai/streamed-message.ts';
import { isOnlyAsking } from '@orvelle/ai/tool-failure.ts';
import { findCurrency, isIntlCurrency } from '@orvelle/wealth/currencies.ts';
import { UUID } from './tool-display.ts';

interface ToolOutcome {
  what?: string;
  count?: number;
  periodDays?: number;
}

const RECORD_ID_PREFIX = /^[a-z]{2,5}_/;
const CLASS_ENUM = /^[A-Z0-9_]+$/;

export function stringAt(source: unknown, key: string): string | undefined {
  const value = memberOf(source, key);
  return (typeof value === 'string' && value.trim()) || undefined;
}

function numberAt(source: unknown, key: string): number | undefined {
  const value = memberOf(source, key);
  return typeof value === 'number' && Number.isFinite(value) ? value : undefined;
}

function lengthAt(source: unknown, key: string): number | undefined {
  const value = memberOf(source, key);
  return Array.isArray(value) ? value.length : undefined;
}

export const isTrueAt = (source: unknown, key: string) => memberOf(source, key) === true;

/** Why a tool of the books refused. It returns that as an ordinary result, with an `error` in it. */
export function refusalOf(output: unknown): string | undefined {
  const code = isOnlyAsking(output) ? undefined : stringAt(output, 'error');
  return code && (stringAt(output, 'message') ?? code);
}

function recordAmount(input: unknown, locale: string): string | undefined {
  const amount = numberAt(input, 'amount');
  const currency = stringAt(input, 'currency');
  if (amount === undefined) return undefined;
  if (!currency) return String(amount);
  if (!isIntlCurrency(currency)) return `${amount} ${currency}`;
  // By default the formatter gives bitcoin two decimals, and 0.001 would read as 0.00.
  const maximumFractionDigits = findCurrency(currency.toUpperCase())?.decimals;
  return new Intl.NumberFormat(locale, { style: 'currency', currency, maximumFractionDigits }).format(amount);
}

/** Leaves out an argument that looks like an id. In a result, such a text really is a name. */
const displayableName = (value?: string) =>
  value && !RECORD_ID_PREFIX.test(value) && !UUID.test(value) ? value : undefined;

const displayableType = (value?: string) =>
  value && !CLASS_ENUM.test(value) ? displayableName(value) : undefined;

const firstNamed = (input: unknown, ...keys: string[]) =>
  keys.map((key) => displayableName(stringAt(input, key))).find(Boolean);

const holdingName = (input: unknown, output: unknown) =>
  stringAt(output, 'name') ??
  stringAt(memberOf(output, 'understood'), 'name') ??
  firstNamed(input, 'name', 'holding', 'holding_id');

function periodDaysOf(output: unknown): number | undefined {
  const days = numberAt(memberOf(output, 'after'), 'days') ?? 0;
  return Number.isInteger(days) && days > 0 ? days : undefined;
}

/** How many holdings a statement did not list. */
export const absentRows = (output: unknown) => lengthAt(memberOf(output, 'summary'), 'notOnStatement') ?? 0;

type OutcomeReader = (input: unknown, output: unknown, locale: string) => ToolOutcome;

const counted =
  (total: string, list: string): OutcomeReader =>
  (_, output) => ({ count: numberAt(output, total) ?? lengthAt(output, list) });

const named: OutcomeReader = (input, output) => ({ what: holdingName(input, output) });

export const OUTCOMES: ReadonlyMap<string, OutcomeReader> = new Map<string, OutcomeReader>([
  ['wealth_search', counted('total', 'results')],
  ['wealth_incomplete', counted('total', 'items')],
  ['wealth_sync_positions', counted('changedHoldings', 'rows')],
  ['wealth_get', named],
  ['wealth_confirm', named],
  ['wealth_upsert', named],
  [
    'wealth_record',
    (input, output, locale) => ({ what: recordAmount(input, locale) ?? holdingName(input, output) }),
  ],
  [
    'wealth_set_update_period',
    (input, output) => ({
      what:
        stringAt(output, 'name') ??
        firstNamed(input, 'account', 'holding') ??
        displayableType(stringAt(input, 'type')),
      periodDays: periodDaysOf(output),
    }),
  ],
  ['wealth_rebuild_history', (_, output) => ({ count: numberAt(output, 'rebuilt') })],
]);
