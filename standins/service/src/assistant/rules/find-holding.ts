import { folded } from '@orvelle/wealth/normalize.ts';
import { ask, call, choose, Halt, MAX_OPTIONS, money, type Plan, plain } from './plan.ts';

/** A row of `wealth_search`. */
export interface Found {
  id: string;
  name: string;
  type: { label: string; side: 'ASSET' | 'LIABILITY' };
  account: string | null;
  parentId: string | null;
  quantity: string | null;
  unit: string;
  value: { native: string | null; nativeCurrency: string };
  yourSharePercent: string;
  livePriced: boolean;
  worthItsContents: boolean;
}

const optionOf = ({ name, type, account, value }: Found) => ({
  label: name,
  description: [type.label, account, value.native && money(value.native, value.nativeCurrency)]
    .filter(Boolean)
    .join(' · '),
});

const wordsOf = (text: string) =>
  ` ${folded(text)
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()} `;

export const isMoney = ({ unit }: Found) => unit === 'CUR';

/** Search also finds a "car" in "Credit card". That is never taken unasked. */
function bestFitting(results: Found[], query: string) {
  const exact = results.filter(({ name }) => wordsOf(name) === wordsOf(query));
  const isInsideAWord = (name: string) =>
    folded(name).includes(folded(query)) && !wordsOf(name).includes(wordsOf(query));
  return exact.length > 0 ? exact : results.filter(({ name }) => !isInsideAWord(name));
}

export function* search(query: string): Plan<Found[]> {
  return (yield* call<{ results: Found[] }>('wealth_search', { query })).results;
}

/** Leaves out what fits the name, but not what is said of it. */
type Narrow = (fitting: Found[]) => Found[];

/** Asks when the name fits several holdings. Nothing when it fits none. */
export function* findHolding(
  given: string | undefined,
  narrow: Narrow = (all) => all,
): Plan<Found | undefined> {
  const isPronoun = !given || /^(it|this|that|them)$/i.test(given);
  const query = isPronoun ? yield* ask('Which holding do you mean?') : given;
  const results = yield* search(query);
  if (results.length === 0 && isPronoun) throw noSuchHolding(query);
  const fitting = narrow(bestFitting(results, query));
  if (results.length === 0 || fitting.length === 1) return fitting[0];

  const candidates = fitting.length > 0 ? fitting : results;
  const chosen = yield* choose(
    `Which one do you mean by “${query}”?`,
    candidates.slice(0, MAX_OPTIONS),
    optionOf,
  );
  return typeof chosen === 'string' ? yield* holdingNamed(chosen) : chosen;
}

export const noSuchHolding = (name = '') =>
  new Halt(
    `I found no holding called “${plain(name)}”, and changed nothing. To add one, say something like “I own a car worth 18k”.`,
  );

export function* holdingNamed(given: string | undefined, narrow?: Narrow): Plan<Found> {
  const holding = yield* findHolding(given, narrow);
  if (!holding) throw noSuchHolding(given);
  return holding;
}
