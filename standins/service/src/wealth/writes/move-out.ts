import { type Dec, toDecimalString, ZERO } from '@orvelle/wealth/decimal.ts';
import { formatCalendarDate } from '@orvelle/wealth/display.ts';
import type { LedgerEventKind } from '@orvelle/wealth/vocab/record.ts';
import type { Dated, Draft, Effect } from '../ledger/entry.ts';
import { type Holding, positionOn, quantityOn } from '../ledger/holding.ts';
import { toMinorUnits } from '../ledger/money.ts';
import { worthOn } from '../ledger/worth.ts';
import { invalid, notNegative, readMoney } from '../typed/figures.ts';
import { type Desk, draftFor, moneyInWords, stating } from './desk.ts';

const MOVE_WORDS = {
  SELL: 'a sale',
  GIFT_OUT: 'a gift',
  WRITE_OFF: 'a write-off',
  WITHDRAWAL: 'a withdrawal',
  REPAY: 'a repayment',
  FEE: 'a fee',
  TAX: 'a tax',
  ADJUST: 'a correction downwards',
} satisfies Partial<Record<LedgerEventKind, string>>;

export type OutwardKind = keyof typeof MOVE_WORDS;

/** Units, or the balance of a money holding; null when it has none on record. */
function heldNow({ isMoney, latest, currency }: Holding): Dec | null {
  return isMoney ? latest.value && toMinorUnits(latest.value, currency) : latest.quantity;
}

/** A sum that equals today's balance was only a part of it, if the balance on its own day was another. */
export function isAllOf(holding: Holding, size: Dec, day: string): boolean {
  const balanceThen = holding.isMoney && positionOn(holding, day)?.value;
  if (balanceThen && !toMinorUnits(balanceThen, holding.currency).eq(size)) return false;
  return heldNow(holding)?.eq(size) ?? false;
}

/** The most that can leave on a day without a later day falling below zero. */
function heldFrom(holding: Holding, day: string): Dec | null {
  const later = holding.positions.filter(({ entry }) => entry.occurredOn > day);
  const least = (figures: Dec[]) => figures.reduce((a, b) => (a.lt(b) ? a : b));
  if (!holding.isMoney) return least([quantityOn(holding, day), ...later.map(({ quantity }) => quantity)]);

  // A balance stated later already holds whatever left before it.
  const balance = positionOn(holding, day)?.value;
  if (!balance) return null;
  const nextStated = later.findIndex(({ entry }) => entry.stated);
  const affected = nextStated < 0 ? later : later.slice(0, nextStated);
  return toMinorUnits(least([balance, ...affected.map(({ value }) => value ?? balance)]), holding.currency);
}

export function refuseMoreThanHeld(holding: Holding, kind: OutwardKind, size: Dec, day: string) {
  const held = heldFrom(holding, day);
  if (!held || size.lte(held)) return;
  const words = holding.isMoney ? moneyInWords(held, holding.currency) : toDecimalString(held);
  const verb = holding.side === 'ASSET' ? 'hold' : 'owe';
  throw invalid(`You ${verb} ${words}; ${MOVE_WORDS[kind]} cannot be more than that.`);
}

/** Nothing prices a hand-valued position, so a change to how many must say what it is worth afterwards. */
export function valueOfRest(
  desk: Desk,
  holding: Holding,
  delta: Dec,
  typed: string | null | undefined,
): Draft[] {
  const { native, quote } = worthOn(desk.book, holding, desk.today);
  if (holding.isMoney || quote || !native || delta.isZero()) return [];
  if (!typed) throw invalid('Nothing prices this one for you. Say what it is worth after the change.');
  const value = notNegative(readMoney(typed, holding.currency));
  return [draftFor(desk, holding, 'VALUATION', stating(value, holding.latest.quantity.plus(delta)))];
}

/** Takes all of a holding out and the holding off the books. */
export function moveAllOut(desk: Desk, holding: Holding, kind: OutwardKind, effect: Effect & Dated): Draft[] {
  const { occurredOn, precision } = effect;
  const laterMove = holding.entries.findLast(
    (entry) => entry.occurredOn > occurredOn && (entry.delta || entry.kind === 'RESTORE'),
  );
  if (laterMove) {
    const day = formatCalendarDate(laterMove.occurredOn, 'DAY', 'en');
    throw invalid(`${holding.name} still moved on ${day}, so it cannot have left before that.`);
  }
  const held = (holding.isMoney ? positionOn(holding, occurredOn)?.value : null) ?? heldNow(holding) ?? ZERO;
  return [
    draftFor(desk, holding, kind, { ...effect, delta: toDecimalString(held.neg()) }),
    draftFor(desk, holding, 'ARCHIVE', {
      occurredOn,
      precision,
      exit: kind === 'SELL' ? 'sold' : 'given_up',
    }),
  ];
}
