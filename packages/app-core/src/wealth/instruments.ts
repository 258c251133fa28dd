import type { ValuationMode } from '@orvelle/wealth/vocab/record.ts';
import { SUPERCLASS_INFO, type Superclass } from '@orvelle/wealth/vocab/superclasses.ts';
import { formatRecentOrDay, type MoneyFormatOptions } from './format.ts';

export type LinkedPriceState = 'PRICED_DAILY' | 'NEEDS_UNITS' | 'NO_DAILY_PRICE';

/** What a surface may claim about the price of a holding that a feed values. */
export type FeedPriceLine = { kind: 'DAILY' } | { kind: 'LAST_PRICED'; on: string } | { kind: 'NO_PRICE' };

/** Where the claim is made: a list row, a facts card, or the end of a sentence. */
export type FeedPriceForm = 'line' | 'fact' | 'trail';

export const FEED_PRICE_KEYS = {
  line: {
    DAILY: 'wealth.freshness.live_price',
    LAST_PRICED: 'wealth.freshness.last_price',
    NO_PRICE: 'wealth.freshness.no_live_price',
  },
  fact: {
    DAILY: 'wealth.holding.price_live',
    LAST_PRICED: 'wealth.holding.price_last',
    NO_PRICE: 'wealth.holding.price_missing',
  },
  trail: {
    DAILY: 'wealth.freshness.trail_live_price',
    LAST_PRICED: 'wealth.holding.price_last',
    NO_PRICE: 'wealth.holding.price_missing',
  },
} as const satisfies Record<FeedPriceForm, Record<FeedPriceLine['kind'], string>>;

const LAST_PRICE_PHRASE_DAYS = 7;

/** The shape of an ISIN. Its check digit is not verified. */
const ISIN_SHAPE = /^[A-Z]{2}[A-Z0-9]{9}[0-9]$/;

/** Whether a holding of this type can be linked to a price feed. */
export function permitsMarketPrice(type: {
  superclass: Superclass;
  valuationModes: readonly ValuationMode[];
}): boolean {
  return (
    type.valuationModes.includes('MARKET') ||
    SUPERCLASS_INFO[type.superclass].valuationModes.includes('MARKET')
  );
}

export function linkedPriceState(
  instrument: { hasLivePrice: boolean },
  livePriced: boolean,
): LinkedPriceState {
  if (!instrument.hasLivePrice) return 'NO_DAILY_PRICE';
  return livePriced ? 'PRICED_DAILY' : 'NEEDS_UNITS';
}

/** Null when no feed values the holding: a screen then makes no claim about its price. */
export function feedPriceLine(holding: {
  livePriced: boolean;
  unpriced: boolean;
  lastPricedOn?: string | null;
}): FeedPriceLine | null {
  if (!holding.livePriced) return null;
  if (!holding.lastPricedOn) return { kind: 'NO_PRICE' };
  return holding.unpriced ? { kind: 'LAST_PRICED', on: holding.lastPricedOn } : { kind: 'DAILY' };
}

/** The claim's message, and the day that its `{date}` names. */
export function feedPriceMessage(line: FeedPriceLine, form: FeedPriceForm) {
  return { key: FEED_PRICE_KEYS[form][line.kind], on: line.kind === 'LAST_PRICED' ? line.on : null };
}

/** The words for that `{date}`. `today` is the day by the service's clock. */
export function feedPriceDate(on: string | null, today: string, options: MoneyFormatOptions): string {
  return formatRecentOrDay(on, today, options, LAST_PRICE_PHRASE_DAYS);
}

/** The attributes by which the service resolves an instrument. The reader is never asked which they typed. */
export function identifierFor(text: string): { isin?: string; ticker?: string } {
  const identifier = text.trim().toUpperCase();
  if (!identifier) return {};
  return ISIN_SHAPE.test(identifier) ? { isin: identifier } : { ticker: identifier };
}
