import { typeAnswersTo } from '@orvelle/wealth/match/type-answers-to.ts';
import { folded, isInsideAWord } from '@orvelle/wealth/normalize.ts';
import type { HoldingListItem } from '@orvelle/wealth/wire/holdings.ts';
import type { Book } from '../../wealth/ledger/book.ts';
import { dueDayOf } from '../../wealth/ledger/freshness.ts';
import { type Holding, isActive } from '../../wealth/ledger/holding.ts';
import { worthOn } from '../../wealth/ledger/worth.ts';
import { detailOf } from '../../wealth/reads/holding-detail.ts';
import { cursorOf, holdingsMatching, listItemOf } from '../../wealth/reads/holding-list.ts';
import { InvalidInput } from '../read-input.ts';
import { readingTool } from '../tool.ts';
import { cursor, flag, holdingFields, limit, text } from './fields.ts';
import { holdingAskedFor, holdingNamed } from './find.ts';
import { getStartedOn } from './get-started.ts';
import { exactType } from './types.ts';

const MAX_HISTORY_POINTS = 60;
const MAX_ACTIVITY_ROWS = 10;

const valueFields = ({ value: { currency, ...value } }: Pick<HoldingListItem, 'value'>) => ({
  ...value,
  nativeCurrency: currency,
});

interface Found {
  holdings: Holding[];
  /** "type" is a guess: people say "the car" for one that is called by its make, but may mean another. */
  matchedBy?: 'name' | 'type';
}

function found(book: Book, holdings: Holding[], query: string): Found {
  const words = folded(query).split(/\s+/);
  const named = holdingsMatching(holdings, query);
  // "Car" stands in "Credit card", and is also the type of one that is called by its make.
  if (named.length > 0 && named.every(({ name }) => isInsideAWord(name, query))) {
    const type = exactType(book, query);
    const fitting = holdings.filter((each) => named.includes(each) || each.type.slug === type?.slug);
    if (fitting.length > named.length) return { holdings: fitting, matchedBy: 'type' };
  }
  if (named.length > 0) return { holdings: named, matchedBy: 'name' };

  const areIn = (text: string, some: 'some' | 'every') => words[some]((word) => folded(text).includes(word));
  const ownWords = ({ name, account }: Holding) => `${name} ${account ?? ''}`;
  const worded = holdings.filter((each) => areIn(`${ownWords(each)} ${each.type.label}`, 'every'));
  const partlyNamed = worded.filter((each) => areIn(ownWords(each), 'some'));
  if (partlyNamed.length > 0) return { holdings: partlyNamed, matchedBy: 'name' };
  // Without Latin letters nothing is left of a query to compare, and every type would fit it.
  const isWord = /[a-z]{3}/i.test(query);
  const typed = holdings.filter(
    (each) => worded.includes(each) || (isWord && typeAnswersTo(each.type, query)),
  );
  return { holdings: typed, matchedBy: 'type' };
}

export const wealthSearch = readingTool({
  name: 'wealth_search',
  description:
    'Finds holdings by name, account, ticker, ISIN or type; without a query it lists them all. The value of a debt is ' +
    'positive. Call it before wealth_upsert, so that nothing is stored twice. With matchedBy "type" no name fits: ask ' +
    'the user which one is meant before you write.',
  input: {
    query: text(),
    archived: flag('Only those sold or archived.'),
    limit: limit(20, 100),
    cursor,
  },
  read(call, { query, archived = false, limit, cursor = '0' }) {
    if (!/^\d+$/.test(cursor)) throw new InvalidInput('cursor is not one that this tool gave.');
    const book = call.book();
    const pool = book.holdings.filter((holding) => isActive(holding) !== archived);
    const { holdings: all, matchedBy }: Found = query ? found(book, pool, query) : { holdings: pool };
    const rest = all.filter((holding) => cursorOf(holding) >= Number(cursor));
    const next = rest[limit];
    return {
      total: all.length,
      matchedBy,
      results: rest.slice(0, limit).map((holding) => {
        const worth = worthOn(book, holding, call.today);
        const item = listItemOf(book, worth, call.today, call.clock.now());
        const { id, name, type, status, quantity, unit, livePriced, yourSharePercent } = item;
        const { account, parentId } = holding;
        return {
          id,
          name,
          type,
          status,
          account,
          parentId,
          quantity,
          unit,
          value: valueFields(item),
          yourSharePercent,
          livePriced,
          worthItsContents: worth.contents.length > 0,
        };
      }),
      nextCursor: next ? String(cursorOf(next)) : null,
      ...getStartedOn(book),
    };
  },
});

/** At most so many of the items, evenly spaced and with both ends. */
function thinned<Item>(items: Item[], most: number): Item[] {
  if (items.length <= most) return items;
  return Array.from(
    { length: most },
    (_, index) => items[Math.round((index * (items.length - 1)) / (most - 1))]!,
  );
}

export const wealthGet = readingTool({
  name: 'wealth_get',
  description:
    'One holding in full: value, cost and gain, missing details, its value over time and its latest entries with ' +
    'their receipt ids. Figures are those of all owners; only income is what the user received.',
  input: holdingFields,
  read(call, input) {
    const book = call.book();
    const holding = holdingNamed(book, holdingAskedFor(input));
    const holder = call.ledger.store.ownerOf(call.workspace().id) ?? {
      id: call.caller.readerId,
      name: 'You',
    };
    const detail = detailOf(book, holding, holder, call.today, call.clock.now());
    const isEverDue = isActive(holding) && !detail.ownValueSuperseded;
    return {
      ...detail,
      value: valueFields(detail),
      freshness: { ...detail.freshness, dueOn: isEverDue ? dueDayOf(book, holding) : null },
      valueHistory: thinned(detail.valueHistory, MAX_HISTORY_POINTS),
      recentActivity: detail.recentActivity.slice(0, MAX_ACTIVITY_ROWS),
    };
  },
});
