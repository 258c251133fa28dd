import { z } from 'zod';
import { bankNeedsOf } from '../../banks/bank-reads.ts';
import type { Book } from '../../wealth/ledger/book.ts';
import { worthOn } from '../../wealth/ledger/worth.ts';
import { sourceOfValue } from '../../wealth/reads/holding-detail.ts';
import { cursorOf } from '../../wealth/reads/holding-list.ts';
import { isForCheck, type Need, needsOf, RANKS } from '../../wealth/reads/incomplete.ts';
import { portfolioOf } from '../../wealth/reads/portfolio.ts';
import { InvalidInput } from '../read-input.ts';
import { readingTool, workspacesBeside } from '../tool.ts';
import { cursor, limit } from './fields.ts';
import { getStartedOn } from './get-started.ts';
import { holdingUrl } from './links.ts';

const CURSOR = /^\d\d_\d{4}-\d\d-\d\d_\d{12}$/;

function countsOf(needs: Need[]) {
  const count = (wanted: Need['reason']) => needs.filter(({ reason }) => reason === wanted).length;
  const [overdue, due] = [count('OVERDUE'), count('DUE')];
  return { overdue, due, other: needs.length - overdue - due };
}

/**
 * A need's place in the list, as text that sorts. It is the cursor, so settling a need between two pages
 * makes the next page skip no other.
 */
const placeOf = (book: Book, { reason, dueOn, holdingId }: Need) =>
  [
    String(RANKS.indexOf(reason)).padStart(2, '0'),
    dueOn,
    String(cursorOf(book.find(holdingId)!)).padStart(12, '0'),
  ].join('_');

export const wealthIncomplete = readingTool({
  name: 'wealth_incomplete',
  description:
    'What needs the user, worst first: holdings that are due for an update, without a value or a price, or missing ' +
    'from a statement.',
  input: {
    kind: z
      .enum(['all', 'due', 'missing'])
      .default('all')
      .describe('due: for an update. missing: all the rest.'),
    cursor,
    limit: limit(10, 100),
  },
  read(call, { kind, cursor = '', limit }) {
    if (cursor && !CURSOR.test(cursor)) throw new InvalidInput('cursor is not one that this tool gave.');
    const book = call.book();
    const needs = needsOf(book, call.today).filter(
      ({ reason }) => kind === 'all' || isForCheck(reason) === (kind === 'due'),
    );
    const rest = needs
      .map((need) => ({ ...need, place: placeOf(book, need) }))
      .filter(({ place }) => place >= cursor)
      .sort((a, b) => (a.place < b.place ? -1 : 1));
    return {
      total: needs.length,
      kind,
      counts: countsOf(needs),
      items: rest.slice(0, limit).map(({ holdingId, name, reason, account, dueOn }) => ({
        holdingId,
        name,
        reason,
        account: account ?? undefined,
        dueOn: isForCheck(reason) || reason === 'NOT_ON_STATEMENT' ? dueOn : undefined,
        lastValuedOn:
          sourceOfValue(worthOn(book, book.find(holdingId)!, call.today), call.today).lastValuedOn ??
          undefined,
        url: holdingUrl(call.origin, holdingId),
      })),
      banks: bankNeedsOf(call.banks.context, call.workspace().id),
      nextCursor: rest[limit]?.place ?? null,
      ...getStartedOn(book),
    };
  },
});

export const wealthStatus = readingTool({
  name: 'wealth_status',
  description:
    "Start here: today's date, the workspace, whether the user may change it, the net worth, and what needs an update.",
  input: {},
  read(call) {
    const workspace = call.workspace();
    const { id, name, role, isPersonal } = workspace;
    const book = call.book();
    const { baseCurrency, netWorth, counts, awaitingCurrencies } = portfolioOf(
      book,
      call.today,
      call.clock.now(),
    );
    return {
      today: call.localToday,
      workspace: { id, name, role, isPersonal, canWrite: role !== 'member' },
      otherWorkspaces: workspacesBeside(workspace, call.memberships),
      baseCurrency,
      netWorth,
      counts,
      needs: countsOf(needsOf(book, call.today)),
      awaitingCurrencies,
      ...getStartedOn(book),
    };
  },
});
