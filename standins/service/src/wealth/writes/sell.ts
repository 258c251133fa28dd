import { type Dec, ZERO } from '@orvelle/wealth/decimal.ts';
import type {
  HoldingSellAnswer,
  HoldingSellRequest,
  SaleProceeds,
} from '@orvelle/wealth/wire/holding-writes.ts';
import type { Dated, Draft } from '../ledger/entry.ts';
import type { Holding } from '../ledger/holding.ts';
import { figure } from '../ledger/money.ts';
import { readDate } from '../typed/dates.ts';
import { aboveZero, invalid, notNegative, readMoney, readNumber } from '../typed/figures.ts';
import { activeHoldingIn, type Change, type Desk, draftFor, type Unkeyed } from './desk.ts';
import { moveAllOut, refuseMoreThanHeld, valueOfRest } from './move-out.ts';
import { openHolding } from './open-holding.ts';
import { refuseFilledWrapper } from './valuation.ts';

const PROCEEDS_TYPE = 'checking-account';

export type SellRequest = Pick<HoldingSellRequest, 'amount' | 'proceeds'> &
  Partial<Unkeyed<HoldingSellRequest>>;

/** The sale, where its money went and the holding's leaving, under one receipt. */
export function sell(
  desk: Desk,
  holding: Holding,
  request: SellRequest,
): Change<Pick<HoldingSellAnswer, 'cash'>> {
  if (holding.side === 'LIABILITY') throw invalid('A debt is not sold. Record what you paid off.');
  refuseFilledWrapper(desk, holding);
  const amount = notNegative(readMoney(request.amount, holding.currency));
  const dated = readDate(request.date, desk.today);
  const sale = saleRows(desk, holding, request, amount, dated);
  const landing = proceedsRows(desk, holding, request.proceeds, amount, dated);
  return {
    drafts: [...landing, ...sale],
    answer: { cash: landing[0] ? { id: landing[0].holdingId } : null },
  };
}

function saleRows(desk: Desk, holding: Holding, request: SellRequest, amount: Dec, dated: Dated): Draft[] {
  const effect = { ...dated, amount: figure(amount), forPercent: holding.sharePercent };
  const quantity = request.quantity && !holding.isMoney ? aboveZero(readNumber(request.quantity)) : null;
  if (!quantity || quantity.eq(holding.latest.quantity)) return moveAllOut(desk, holding, 'SELL', effect);
  refuseMoreThanHeld(holding, 'SELL', quantity, dated);
  return [
    draftFor(desk, holding, 'SELL', { ...effect, delta: figure(quantity.neg()) }),
    ...valueOfRest(desk, holding, dated, request.remainingValue),
  ];
}

export function proceedsRows(
  desk: Desk,
  sold: Holding,
  proceeds: SaleProceeds,
  amount: Dec,
  dated: Dated,
): Draft[] {
  if (proceeds.to === 'none') return [];
  const sum = figure(amount);
  const deposit = (id: string) =>
    draftFor(desk, { id }, 'DEPOSIT', { ...dated, amount: sum, delta: sum, addedCost: sum });

  if (proceeds.to === 'new') {
    const empty = { type: PROCEEDS_TYPE, name: proceeds.name, value: figure(ZERO), currency: sold.currency };
    const { drafts, answer } = openHolding(desk, empty);
    return [...drafts.map((opening) => ({ ...opening, ...dated, kind: null })), deposit(answer.holdingId)];
  }

  const cash = activeHoldingIn(desk.book, proceeds.holdingId);
  if (cash.id === sold.id || !cash.isMoney || cash.side !== 'ASSET')
    throw invalid('The money can only go into another balance that you own.');
  if (cash.currency !== sold.currency)
    throw invalid(`${cash.name} is kept in ${cash.currency}, and this sale is in ${sold.currency}.`);
  refuseFilledWrapper(desk, cash);
  return [deposit(cash.id)];
}
