import { type Dec, pct, toDecimalString } from '@orvelle/wealth/decimal.ts';
import { isAssetSuperclass } from '@orvelle/wealth/vocab/superclasses.ts';
import type { ChosenType } from '@orvelle/wealth/wire/holding-types.ts';
import type { ExpectedReturn } from '@orvelle/wealth/wire/holdings.ts';
import { invalid } from '../../refusal.ts';
import type { Holding } from '../ledger/holding.ts';
import { MAX_DECIMALS } from '../ledger/money.ts';
import { ownShareOn, shareOrWhole } from '../ledger/own-share.ts';
import { worthOn } from '../ledger/worth.ts';
import { aboveZero, readMoney, readPercent } from '../typed/figures.ts';
import type { Desk } from './desk.ts';

const MAX_RATE_PERCENT = 1000;

/** Zero takes an asset's rate away. A debt can be free of interest, and that is worth knowing. */
function statedRate(percent: Dec, { superclass }: ChosenType): ExpectedReturn | null {
  if (percent.lt(0) || percent.gt(MAX_RATE_PERCENT))
    throw invalid(`A rate lies between 0 and ${MAX_RATE_PERCENT} percent a year.`);
  if (percent.isZero() && isAssetSuperclass(superclass)) return null;
  return { percent: toDecimalString(percent), source: 'STATED' };
}

export const readExpectedReturn = (text: string, type: ChosenType) => statedRate(readPercent(text), type);

/** What the reader receives in a year, as a percentage of their part of today's value. */
export function rateFromPayments(desk: Desk, holding: Holding, typed: string, every: 'month' | 'year') {
  if (holding.side === 'LIABILITY') throw invalid('Say the interest on a debt as a percent a year.');
  const perYear = aboveZero(readMoney(typed, holding.currency)).times(every === 'month' ? 12 : 1);
  const { book, today } = desk;
  const part = worthOn(book, holding, today).native?.times(shareOrWhole(ownShareOn(book, holding, today)));
  if (!part?.gt(0)) throw invalid('Record what it is worth first, or say the rate as a percent.');
  // With three decimals, 500 a year on 298,000 would read back as 501.
  const rate = statedRate(pct(perYear, part).toDecimalPlaces(MAX_DECIMALS), holding.type);
  if (!rate) throw invalid('That amount is too small to make a rate.');
  return rate;
}
