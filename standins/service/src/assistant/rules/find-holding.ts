import { isInsideAWord, wordsOf } from '@orvelle/wealth/normalize.ts';
import { ask, call, choose, Halt, MAX_OPTIONS, money, type Plan, plain } from './plan.ts';

/** A holding as `wealth_search` lists it. */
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

interface Search {
  results: Found[];
  /**
   * What the query has matched. A match by type alone is a guess: "my home" then finds a summer
   * cabin, and "Tesla" a car.
   */
  matchedBy?: 'name' | 'type';
}

const optionOf = ({ name, type, account, value }: Found) => ({
  label: name,
  description: [type.label, account, value.native && money(value.native, value.nativeCurrency)]
    .filter(Boolean)
    .join(' · '),
});

export const isMoney = ({ unit }: Found) => unit === 'CUR';
/** Whether the holding is several things, of which some can be sold. */
export const isSeveral = ({ quantity, unit }: Found) =>
  quantity !== null && quantity !== '1' && unit !== 'CUR' && unit !== 'PERCENT';
/** Whether the holding is counted in what the sentence counts. */
const isCountedIn = (kind: string, { unit }: Found) =>
  /^bottle/i.test(kind) ? unit === 'BOTTLE' : unit === 'SHARE' || unit === 'UNIT';

/**
 * The results that fit a name: those with exactly this name, or else all in which the query is no mere part
 * of a word. The search also finds a "car" in "Credit card", but that is never taken unasked.
 */
function bestFitting(results: Found[], query: string) {
  const exact = results.filter(({ name }) => wordsOf(name) === wordsOf(query));
  return exact.length > 0 ? exact : results.filter(({ name }) => !isInsideAWord(name, query));
}

export const search = (query: string) => call<Search>('wealth_search', { query });

/** The name in an answer such as "the apartment" or "to my savings". In sentences the patterns find it. */
export const bare = (answer: string) =>
  answer.replace(/^(?:(?:in|to|into|on|onto|from) )?(?:(?:my|our|the) )?/i, '');

interface Wanted {
  /** Leaves out holdings that fit the name, but not the rest of the sentence. */
  narrow?: (fitting: Found[]) => Found[];
  /** Set if nothing is written. A match by type alone is then good enough. */
  isRead?: boolean;
  /** Set if the sentence may open a holding. The answer is then undefined for a new one. */
  mayBeNew?: boolean;
  /** What the sentence counts, such as "shares". */
  kind?: string;
}

const A_NEW_ONE = { label: 'A new holding', description: 'It is not on your books yet.' };

/**
 * Finds the holding that is meant. It asks if the name fits several, or if only their type does. The answer
 * is undefined if none fits.
 */
export function* findHolding(given: string | undefined, wanted: Wanted = {}): Plan<Found | undefined> {
  const { narrow = (all) => all, isRead, mayBeNew, kind } = wanted;
  const isPronoun = !given || /^(it|this|that|them|they)$/i.test(given);
  const query = isPronoun ? bare(yield* ask('Which holding do you mean?')) : given;
  let found = yield* search(query);
  // "Siemens shares" are kept under "Siemens" too.
  const company = found.results.length === 0 && /^(.+) (?:shares?|units?|stocks?)$/i.exec(query)?.[1];
  if (company) found = yield* search(company);
  // "My second car" may be the car on the books, or another.
  const lastWord = mayBeNew && found.results.length === 0 && / (\p{L}{3,})$/u.exec(query)?.[1];
  if (lastWord) found = { ...(yield* search(lastWord)), matchedBy: 'type' };
  const isGuess = found.matchedBy === 'type';
  const counted = kind ?? (company && 'shares');
  const results = found.results
    .filter((each) => !counted || !isGuess || isCountedIn(counted, each))
    // "Rent" begins no word of "Current account".
    .filter(({ name }) => !isInsideAWord(name, query) || wordsOf(name).includes(wordsOf(query).trimEnd()));
  if (results.length === 0 && isPronoun) throw noSuchHolding(query);
  const fitting = narrow(bestFitting(results, query));
  if (results.length === 0 || (fitting.length === 1 && (isRead || !isGuess))) return fitting[0];
  const candidates = fitting.length > 0 ? fitting : results;
  const options = candidates.slice(0, MAX_OPTIONS).map((holding) => ({ holding, ...optionOf(holding) }));
  const chosen = yield* choose(
    `Which one do you mean by “${query}”?`,
    [...options, ...(mayBeNew ? [{ holding: undefined, ...A_NEW_ONE }] : [])],
    ({ label, description }) => ({ label, description }),
  );
  if (typeof chosen !== 'string') return chosen.holding;
  return mayBeNew && /^(?:an? )?(?:new|other|another)\b/i.test(chosen)
    ? undefined
    : yield* holdingNamed(bare(chosen));
}

export const noSuchHolding = (name = '') =>
  new Halt(
    `I found no holding called “${plain(name)}”, and changed nothing. To add one, say something like “I own a car worth 18k”.`,
  );

export function* holdingNamed(given: string | undefined, wanted?: Omit<Wanted, 'mayBeNew'>): Plan<Found> {
  const holding = yield* findHolding(given, wanted);
  if (!holding) throw noSuchHolding(given);
  return holding;
}
