import { invalid, wealthRefusal } from '../../refusal.ts';
import { type Book, closesLoop } from '../ledger/book.ts';
import type { Holding } from '../ledger/holding.ts';
import { activeHoldingIn, type Desk, holdingIn, nowFor } from './desk.ts';

/** Finds an account whatever its spelling: "NORDBANK" opens no second one beside "Nordbank". */
export function accountNamed({ holdings }: Book, name: string): string {
  return holdings.find(({ account }) => account?.toLowerCase() === name.toLowerCase())?.account ?? name;
}

export function wrapperFor(book: Book, holding: Holding, parentId: string | null): string | null {
  if (parentId === null) return null;
  activeHoldingIn(book, parentId);
  if (closesLoop(book, holding, parentId))
    throw invalid('This holding cannot go in there: it would end up inside itself.');
  return parentId;
}

export function collateralFor(desk: Desk, debt: Holding, joinedIds: string): string[] {
  if (debt.side !== 'LIABILITY') throw invalid('Only a debt is secured by something.');
  const ids = [...new Set(joinedIds.split(',').map((id) => id.trim()))].filter(Boolean);
  if (ids.some((id) => holdingIn(desk.book, id).side === 'LIABILITY'))
    throw invalid('A debt cannot be pledged against a debt.');
  const { occurredOn: today } = nowFor(desk, debt.id);
  const pledgedToday = debt.entries.some(
    ({ occurredOn, facts }) => occurredOn === today && facts?.securedBy?.length,
  );
  if (ids.length > 0 && pledgedToday)
    throw wealthRefusal('duplicate', 'A pledge for this debt is already recorded for today. Undo it first.');
  return ids;
}
