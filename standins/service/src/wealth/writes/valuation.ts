import { type Dec, sumDecimals, toDecimalString, ZERO } from '@orvelle/wealth/decimal.ts';
import type { LedgerEventKind } from '@orvelle/wealth/vocab/record.ts';
import type { HoldingEventRequest, StatedFlow } from '@orvelle/wealth/wire/holding-writes.ts';
import type { Dated, Draft } from '../ledger/entry.ts';
import { type Holding, quantityOn } from '../ledger/holding.ts';
import { toMinorUnits } from '../ledger/money.ts';
import { worthOn } from '../ledger/worth.ts';
import { onDay } from '../typed/dates.ts';
import { aboveZero, invalid, notNegative, readMoney } from '../typed/figures.ts';
import { type Desk, draftFor, moneyInWords, stating } from './desk.ts';

/** Only an account can. A debt is the positive amount owed. */
const canBeOverdrawn = ({ type }: Pick<Holding, 'type'>) => type.superclass === 'CASH';

export function readValue(text: string, holding: Pick<Holding, 'type' | 'currency'>): Dec {
  const value = readMoney(text, holding.currency);
  return canBeOverdrawn(holding) ? value : notNegative(value);
}

/** What moved after an earlier balance starts from it, up to the next one stated. */
function refuseLessThanLeftSince({ positions, currency }: Holding, balance: Dec, day: string) {
  let left = ZERO;
  for (const { entry } of positions.filter(({ entry }) => entry.occurredOn > day)) {
    if (entry.stated) return;
    left = left.minus(entry.delta ?? 0);
    if (toMinorUnits(left, currency).gt(balance))
      throw invalid(
        `It went down by ${moneyInWords(left, currency)} after that day, so it was at least that.`,
      );
  }
}

export function refuseFilledWrapper({ book, today }: Desk, holding: Holding) {
  if (worthOn(book, holding, today).contents.length > 0)
    throw invalid(`${holding.name} is worth what is inside it. Record this on what it holds.`);
}

export function valuation(desk: Desk, holding: Holding, value: Dec, dated = onDay(desk.today)): Draft {
  refuseFilledWrapper(desk, holding);
  if (worthOn(desk.book, holding, desk.today).quote)
    throw invalid(
      'Priced daily by its feed. Record how many you hold, or unlink the price to value it yourself.',
    );
  if (holding.isMoney && !canBeOverdrawn(holding)) refuseLessThanLeftSince(holding, value, dated.occurredOn);
  return draftFor(desk, holding, 'VALUATION', {
    ...dated,
    ...stating(value, quantityOn(holding, dated.occurredOn)),
  });
}

type FlowsAnswer = Pick<HoldingEventRequest, 'flowsSince' | 'flows'>;

/** Splits the way to a new balance into what was paid in, what it earned and what was taken out. */
export function explainBalance(
  desk: Desk,
  holding: Holding,
  balance: Dec,
  dated: Dated,
  { flowsSince, flows = [] }: FlowsAnswer,
): Draft[] {
  if (!flowsSince) return [];
  if (!holding.isMoney) throw invalid('Only a balance has money going in and out.');
  const before = worthOn(desk.book, holding, dated.occurredOn).native;
  if (!before && !holding.latest.valuation)
    throw invalid('It has no earlier value to compare this one with.');
  // A balance from before the first on record is only a value.
  if (!before || flowsSince === 'unknown') return [];
  if (flowsSince === 'some' && flows.length === 0) throw invalid('Tell me how much went in or out.');

  const isDebt = holding.side === 'LIABILITY';
  const stated = flowsSince === 'some' ? flows : [];
  const total = (wanted: StatedFlow['direction']) =>
    sumDecimals(
      stated
        .filter(({ direction }) => direction === wanted)
        .map(({ amount }) => aboveZero(readMoney(amount, holding.currency))),
    );
  const [raised, lowered] = isDebt ? [total('out'), total('in')] : [total('in'), total('out')];
  // A loss is no income: the valuation alone carries it.
  const earned = balance.minus(before).minus(raised).plus(lowered);

  const row = (kind: LedgerEventKind, size: Dec, sign: 1 | -1) => {
    if (!size.gt(0)) return [];
    const amount = toDecimalString(size);
    const addedCost = kind === 'DEPOSIT' ? amount : undefined;
    return draftFor(desk, holding, kind, {
      ...dated,
      amount,
      addedCost,
      delta: toDecimalString(size.times(sign)),
    });
  };
  return [
    row(isDebt ? 'BORROW' : 'DEPOSIT', raised, 1),
    row(isDebt ? 'INTEREST' : 'INCOME', earned, 1),
    row(isDebt ? 'REPAY' : 'WITHDRAWAL', lowered, -1),
  ].flat();
}
