import { type Dec, dec, sumDecimals, toDecimalString, ZERO } from '@orvelle/wealth/decimal.ts';
import type { LedgerEventKind } from '@orvelle/wealth/vocab/record.ts';
import { type Dated, type Entry, inOrderOfEvents } from './entry.ts';

// A new balance comes with rows that explain the way to it. How much is left for them to explain depends
// on what else is on record for that time, whenever it was entered.

const FLOWS_UP: (LedgerEventKind | null)[] = ['DEPOSIT', 'BUY', 'GIFT_IN', 'BORROW'];
const FLOWS_DOWN: (LedgerEventKind | null)[] = ['WITHDRAWAL', 'SELL', 'GIFT_OUT', 'REPAY'];

export const isFlow = ({ kind }: Entry): boolean => FLOWS_UP.includes(kind) || FLOWS_DOWN.includes(kind);

/** The events, with each explanation cut down to what no other entry tells. */
export function withoutRepeats(events: Entry[]): Entry[] {
  const kept: Entry[] = [];
  let hasBalance = false;
  for (const entry of events) {
    if (!entry.explains) kept.push(entry);
    // The first balance on record is only a value.
    else if (hasBalance) kept.push(...(entry.explains === 'flow' ? untoldFlow : untoldEarnings)(entry, kept));
    hasBalance ||= entry.stated !== undefined;
  }
  return kept;
}

const isSameDate = (a: Dated, b: Dated) => a.occurredOn === b.occurredOn && a.precision === b.precision;

type Told = Pick<Entry, 'kind' | 'sequence' | 'receiptId' | 'countsFromBalance'> & Dated;

/**
 * The figure on record since which a sum was told, and what other entries tell of the same money. Those
 * entered later are among them. A balance stated again for one date counts from the date before.
 */
export function toldBesides(flow: Told, earlier: Entry[]): { since: Entry | undefined; sum: Dec } {
  const start = earlier.findLastIndex(
    (entry) =>
      entry.sequence < flow.sequence &&
      entry.receiptId !== flow.receiptId &&
      (entry.stated
        ? !flow.countsFromBalance || !isSameDate(entry, flow)
        : entry.delta && !flow.countsFromBalance),
  );
  const kinds = FLOWS_UP.includes(flow.kind) ? FLOWS_UP : FLOWS_DOWN;
  const besides = earlier.slice(start + 1).filter(({ kind, delta }) => delta && kinds.includes(kind));
  return { since: earlier[start], sum: sumDecimals(besides.map(({ delta }) => dec(delta!).abs())) };
}

/**
 * Whether a balance that counts from the one before it leaves this flow to tell all that moved its way: the
 * answer named no such money. Without the flow, the balance would have earned it.
 */
export function isTakenForAll(flow: Entry, balance: Entry, written: Entry[]): boolean {
  const earlier = written.filter((entry) => inOrderOfEvents(entry, balance) < 0).sort(inOrderOfEvents);
  const { since } = toldBesides(balance, earlier);
  if (since && inOrderOfEvents(flow, since) < 0) return false;
  const isUp = FLOWS_UP.includes(flow.kind);
  return !written.some(
    ({ receiptId, explains, kind }) =>
      receiptId === balance.receiptId && explains === 'flow' && FLOWS_UP.includes(kind) === isUp,
  );
}

function untoldFlow(flow: Entry, earlier: Entry[]): Entry[] {
  const size = dec(flow.amount!).minus(toldBesides(flow, earlier).sum);
  if (!size.gt(0)) return [];
  const amount = toDecimalString(size);
  const delta = toDecimalString(FLOWS_UP.includes(flow.kind) ? size : size.neg());
  return [{ ...flow, amount, delta, addedCost: flow.addedCost && amount }];
}

/** The first row of a date tells all that was earned up to that date's last balance. */
function untoldEarnings(earnings: Entry, earlier: Entry[]): Entry[] {
  const last = earlier.findLast(({ explains, isUnexplained }) => explains === 'earnings' || isUnexplained);
  return last?.explains && isSameDate(last, earnings) ? [] : [earnings];
}

/**
 * The row at `index` with what the balance earned. A balance stated again for the same date corrects the
 * first. A loss is no income: the valuation alone carries it.
 */
export function earningsAt(events: Entry[], index: number, before: Dec): Entry | null {
  const row = events[index]!;
  let withoutEarnings = before;
  let earned = ZERO;
  for (const entry of events.slice(index + 1)) {
    if (!isSameDate(entry, row)) break;
    withoutEarnings = withoutEarnings.plus(entry.delta ?? 0);
    if (!entry.stated) continue;
    const rise = dec(entry.stated.value).minus(withoutEarnings);
    // A rise that the reader is not sure of is no income.
    if (!entry.isUnexplained || earned.gt(rise)) earned = rise;
    if (entry.isUnexplained) break;
  }
  if (!earned.gt(0)) return null;
  const amount = toDecimalString(earned);
  return { ...row, amount, delta: amount };
}
