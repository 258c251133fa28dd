import { expect, it } from 'vitest';
import {
  feedPriceDate,
  feedPriceLine,
  feedPriceMessage,
  identifierFor,
  linkedPriceState,
  permitsMarketPrice,
} from './instruments.ts';

it.each([
  ['REAL_ESTATE', 'MANUAL', false],
  ['REAL_ESTATE', 'MARKET', true],
  ['RETIREMENT', 'SCHEDULE', true],
] as const)('a %s type valued %s may have a price feed: %s', (superclass, mode, isPermitted) => {
  expect(permitsMarketPrice({ superclass, valuationModes: [mode] })).toBe(isPermitted);
});

it.each([
  [false, true, 'NO_DAILY_PRICE'],
  [true, false, 'NEEDS_UNITS'],
  [true, true, 'PRICED_DAILY'],
])(
  'an instrument with a live price %s, on a holding priced live %s, is %s',
  (hasLivePrice, livePriced, state) => {
    expect(linkedPriceState({ hasLivePrice }, livePriced)).toBe(state);
  },
);

it.each([
  [{ livePriced: false, unpriced: true, lastPricedOn: '2026-03-05' }, null],
  [
    { livePriced: true, unpriced: true, lastPricedOn: null },
    { key: 'wealth.freshness.no_live_price', on: null },
  ],
  [
    { livePriced: true, unpriced: true, lastPricedOn: '2026-03-05' },
    { key: 'wealth.freshness.last_price', on: '2026-03-05' },
  ],
  [
    { livePriced: true, unpriced: false, lastPricedOn: '2026-03-05' },
    { key: 'wealth.freshness.live_price', on: null },
  ],
])('claims of %j no more than %j', (holding, message) => {
  const line = feedPriceLine(holding);
  expect(line && feedPriceMessage(line, 'line')).toEqual(message);
});

it.each([
  ['2026-03-12', '7 days ago'],
  ['2026-03-13', 'Mar 5, 2026'],
])('on %s, a price of 5 March is from %s', (today, words) => {
  expect(feedPriceDate('2026-03-05', today, { locale: 'en', dash: 'unknown' })).toBe(words);
});

it.each([
  [' xs0123456789 ', { isin: 'XS0123456789' }],
  ['abc', { ticker: 'ABC' }],
  ['XS012345678A', { ticker: 'XS012345678A' }],
  ['XS01234567890', { ticker: 'XS01234567890' }],
  ['  ', {}],
])('reads %j as %j', (text, attributes) => {
  expect(identifierFor(text)).toEqual(attributes);
});
