import type { Dec } from '@orvelle/wealth/decimal.ts';
import { convert } from '../market/exchange-rates.ts';
import { type Quote, quoteOn } from '../market/instruments.ts';
import type { Book } from './book.ts';
import { type Holding, isHeldIn, isOnBooks, positionOn } from './holding.ts';
import { sumKnown, toMinorUnits } from './money.ts';
import type { Position, Standing } from './position.ts';

/** What a whole holding is worth on one day. A debt is a positive amount. */
export interface Worth {
  holding: Holding;
  native: Dec | null;
  base: Dec | null;
  /** The price by which a feed values the holding, or null without one. */
  quote: Quote | null;
  /** The holding's value by that quote, in US dollars and unrounded. */
  quoted: Dec | null;
  contents: Worth[];
  /** Set on a wrapper whose own value does not count, because of what is or was inside it. */
  isSuperseded: boolean;
}

export function worthOn(book: Book, holding: Holding, day: string): Worth {
  const position = positionOn(holding, day);
  const nothing = { native: null, base: null, quote: null, quoted: null };
  const unknown = { holding, ...nothing, contents: [], isSuperseded: false };
  if (!position) return unknown;

  const children = book.childrenOf(holding);
  const contents = children
    .filter((child) => isHeldIn(holding, child, day))
    .map((child) => worthOn(book, child, day));
  if (contents.length > 0) {
    const inside = (currency: string) => sumContents(holding, contents, currency, day);
    const base = inside(book.baseCurrency);
    return { ...unknown, native: inside(holding.currency), base, contents, isSuperseded: true };
  }
  if (!position.exit && children.some((child) => leftSinceValuation(child, position, day)))
    return { ...unknown, isSuperseded: true };

  return { ...unknown, ...worthAt(book, holding, position, day) };
}

/** What a holding is worth by itself as it stands at `position`: by the price of that day, or else by its entries. */
export function worthAt(book: Book, holding: Holding, position: Standing, day: string) {
  const { instrument, value } = position;
  const { unit, quantity } = position.heldThen ?? { ...position, unit: holding.unit };
  const quote = instrument && quantity?.gt(0) ? quoteOn(instrument, unit, day) : null;
  const quoted = quote && quantity && quote.price.times(quantity);
  const native = quoted
    ? convert(quoted, 'USD', holding.currency, day)
    : value && toMinorUnits(value, holding.currency);
  const worth = { native, quote, quoted: native && quoted };
  return { ...worth, base: convertedTo(book.baseCurrency, { holding, ...worth }, day) };
}

/**
 * A holding with a market price is converted from that price and not from its rounded value: cents are too
 * coarse for coins, and one bitcoin would not come out as one bitcoin.
 */
function convertedTo(
  currency: string,
  { holding, native, quoted }: Pick<Worth, 'holding' | 'native' | 'quoted'>,
  day: string,
): Dec | null {
  if (currency === holding.currency) return native;
  return quoted ? convert(quoted, 'USD', currency, day) : convert(native, holding.currency, currency, day);
}

/**
 * Whether `child` left the books after the wrapper was last valued. That value still includes it, so it
 * cannot count again when the wrapper is empty.
 */
function leftSinceValuation(child: Holding, wrapper: Position, day: string): boolean {
  const exit = positionOn(child, day)?.exit;
  const { valuation } = wrapper;
  if (!exit || !valuation) return !!exit;
  return exit.sequence > valuation.sequence || exit.occurredOn > valuation.occurredOn;
}

function sumContents(wrapper: Holding, contents: Worth[], currency: string, day: string): Dec | null {
  const parts = contents.map((inside) => {
    const { holding, contents: deeper } = inside;
    // What an inner wrapper holds is converted straight into `currency`. By way of that wrapper's own
    // currency it would be rounded twice, and there may be no rate.
    const whole =
      deeper.length > 0 ? sumContents(holding, deeper, currency, day) : convertedTo(currency, inside, day);
    return whole?.times(weightIn(wrapper, holding)) ?? null;
  });
  const sum = sumKnown(parts);
  return sum && toMinorUnits(sum, currency);
}

/** A debt inside an asset lowers it. */
export const weightIn = (wrapper: Holding, child: Holding) =>
  child.side === wrapper.side ? child.share : child.share.neg();

/** Whether net worth counts this holding itself: it is on the books, and in no wrapper that counts it. */
export function contributesOn(book: Book, holding: Holding, day: string): boolean {
  const parent = book.find(holding.parentId);
  return isOnBooks(holding, day) && !(parent && isOnBooks(parent, day));
}

/** A holding as far as it is the reader's, through every wrapper around it. */
export interface Stake extends Worth {
  share: Dec;
  /** The reader's part of `base`, unrounded. */
  part: Dec | null;
}

export const stakeIn = (worth: Worth, share = worth.holding.share): Stake => ({
  ...worth,
  share,
  part: worth.base?.times(share) ?? null,
});

/** The holdings that net worth is the sum of, so that nothing counts twice. */
export const stakesOn = (book: Book, day: string): Stake[] =>
  book.holdings
    .filter((holding) => contributesOn(book, holding, day))
    .map((holding) => stakeIn(worthOn(book, holding, day)));

/** Opens wrappers down to what they hold, except those that `keepsWhole` wants as they are. */
export function lookThrough(stake: Stake, keepsWhole = (_: Holding) => false): Stake[] {
  if (stake.contents.length === 0 || keepsWhole(stake.holding)) return [stake];
  return stake.contents.flatMap((inside) =>
    lookThrough(stakeIn(inside, stake.share.times(inside.holding.share)), keepsWhole),
  );
}

export const signedPart = ({ holding, part }: Stake): Dec | null =>
  holding.side === 'ASSET' ? part : (part?.neg() ?? null);

export const awaitsRate = ({ native, base }: Worth): boolean => native !== null && base === null;
