import { type Dec, dec, toDecimalString } from '@orvelle/wealth/decimal.ts';
import type { Dated } from '../ledger/entry.ts';
import { around, type Holding } from '../ledger/holding.ts';
import { toMinorUnits } from '../ledger/money.ts';
import { shareOrWhole } from '../ledger/own-share.ts';
import { worthOn } from '../ledger/worth.ts';
import { convert } from '../market/exchange-rates.ts';
import { quoteOn } from '../market/instruments.ts';
import { invalid, notNegative, readRate, readUnitPrice, unmistakable } from '../typed/figures.ts';
import { type Desk, moneyInWords } from './desk.ts';

const ONE = dec(1);

/** A bond is counted by its nominal value, and its price is quoted in percent of that. */
const isNominal = ({ type, isMoney }: Holding) => type.superclass === 'FIXED_INCOME' && !isMoney;

function readPriceOfOne(typed: string, holding: Holding): Dec {
  const [, percent] = /^(.*)%\s*$/.exec(typed) ?? [];
  return percent && isNominal(holding) ? readRate(percent).div(100) : readUnitPrice(typed, holding.currency);
}

/** What a feed priced `size` units at on that day, or null without one. */
export function quotedFor(holding: Holding, dated: Dated, size: Dec): Dec | null {
  const { occurredOn } = dated;
  const { instrument } = around(holding, dated).before;
  const quote = instrument ? quoteOn(instrument, holding.unit, occurredOn) : null;
  return quote && convert(quote.price.times(size), 'USD', holding.currency, occurredOn);
}

interface Priced {
  /** The price of one unit, as it was typed. */
  typed: string;
  size: Dec;
  dated: Dated;
  /** The part of the holding that the price is for. */
  forShare?: Dec;
  /** Whether it is what a giver once paid, which says nothing about that day. */
  isOldCost?: boolean;
}

/** What some units come to at a typed price of one. */
export function amountAtPrice(
  desk: Desk,
  holding: Holding,
  { typed, size, dated, forShare = ONE, isOldCost }: Priced,
): Dec {
  const price = notNegative(readPriceOfOne(typed, holding));
  const onRecord = quotedFor(holding, dated, ONE) ?? valueOfOne(desk, holding);
  if (onRecord && !isOldCost) refuseHundredfold(holding, price, onRecord.times(shareOrWhole(forShare)));
  return toMinorUnits(price.times(size), holding.currency);
}

function valueOfOne({ book, today }: Desk, holding: Holding): Dec | null {
  const { quantity } = holding.latest;
  return quantity?.gt(0) ? (worthOn(book, holding, today).native?.div(quantity) ?? null) : null;
}

/**
 * Asks about a price that is some hundred times the one on record, or a hundredth of it. Bonds are quoted in percent,
 * and shares in London in pence. Whoever means that price can give the total.
 */
function refuseHundredfold(holding: Holding, price: Dec, onRecord: Dec) {
  const isHundredfold = (a: Dec, b: Dec) => b.gt(0) && a.gt(b.times(40)) && a.lt(b.times(250));
  const isTooHigh = isHundredfold(price, onRecord);
  if (!isTooHigh && !isHundredfold(onRecord, price)) return;
  const inPercent = isTooHigh && isNominal(holding) && `${toDecimalString(price)}%`;
  const meant = inPercent || unmistakable(isTooHigh ? price.div(100) : price.times(100));
  const worth = moneyInWords(onRecord, holding.currency);
  throw invalid(`One is worth about ${worth} on record. Type ${meant}, or else give the total.`);
}
