import { Decimal } from 'decimal.js';
import { Hono } from 'hono';
import type { Clock } from './clock.ts';

const Exact = Decimal.clone({ precision: 60, rounding: Decimal.ROUND_HALF_EVEN });

/** What the Lindqvist household owns and owes, in euros. */
const HOUSEHOLD: [name: string, side: 'ASSET' | 'LIABILITY', value: string, sharePercent: string][] = [
  ['Apartment, Schillerstraße', 'ASSET', '640000', '100'],
  ['Summer cabin, Öland', 'ASSET', '240000', '50'],
  ['World index fund', 'ASSET', '148220.37', '100'],
  ['Workplace pension', 'ASSET', '147250', '100'],
  ['Joint current account', 'ASSET', '18410.62', '100'],
  ['Emergency savings', 'ASSET', '42000', '100'],
  ['Car', 'ASSET', '21500', '100'],
  ['Mortgage', 'LIABILITY', '202850.12', '100'],
];

/** Sums first and rounds last: rounded rows can miss the total by a cent. */
function netWorth(): string {
  let total = new Exact(0);
  for (const [, side, value, share] of HOUSEHOLD) {
    const owned = new Exact(value).times(share).div(100);
    total = side === 'ASSET' ? total.plus(owned) : total.minus(owned);
  }
  return total.toFixed(2);
}

/** The one read of the first-look screen, which has no sign-in. It goes when that screen goes. */
export const firstLook = ({ today }: Clock) =>
  new Hono().get('/api/wealth/portfolio', (c, next) =>
    c.req.header('authorization')
      ? next()
      : c.json({ asOf: today(), today: today(), baseCurrency: 'EUR', netWorth: { base: netWorth() } }),
  );
