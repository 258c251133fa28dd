import { addDays } from '@orvelle/wealth/calendar.ts';
import { distinctName } from '@orvelle/wealth/distinct-name.ts';
import type { Superclass } from '@orvelle/wealth/vocab/superclasses.ts';
import type { ChosenType } from '@orvelle/wealth/wire/holding-types.ts';
import type { PartyCreate } from '@orvelle/wealth/wire/owners.ts';
import { type Holding, isActive } from './holding.ts';

/** What a workspace has chosen. It moves no money, so it is kept beside the ledger. */
export interface Setup {
  baseCurrency: string;
  country: string | null;
  membersUseAiCredits: boolean;
  analyticsOptOut: boolean;
  classCadences: Partial<Record<Superclass, number>>;
  /** By account id. */
  accountCadences: Record<string, number | null>;
  ownTypes: ChosenType[];
  parties: (PartyCreate & { id: string })[];
}

export const DEFAULT_SETUP: Setup = {
  baseCurrency: 'USD',
  country: null,
  membersUseAiCredits: true,
  analyticsOptOut: false,
  classCadences: {},
  accountCadences: {},
  ownTypes: [],
  parties: [],
};

/** One workspace's record. */
export interface Book extends Setup {
  /** Oldest first. */
  holdings: Holding[];
  find(id: string | null): Holding | undefined;
  childrenOf(holding: Holding): Holding[];
}

export function openBook(setup: Setup, holdings: Holding[]): Book {
  const byId = new Map<string | null, Holding>(holdings.map((holding) => [holding.id, holding]));
  const byParent = Map.groupBy(holdings, ({ parentId }) => parentId);
  return {
    ...setup,
    holdings,
    find: (id) => byId.get(id),
    childrenOf: ({ id }) => byParent.get(id) ?? [],
  };
}

/**
 * The day by which a book is measured. East of Greenwich a day begins before the service's own. As soon as
 * something is recorded there, the book follows, so that the entry counts at once.
 */
export function dayOf({ holdings }: Book, serviceToday: string): string {
  const next = addDays(serviceToday, 1);
  return holdings.some(({ latest }) => latest.entry.occurredOn === next) ? next : serviceToday;
}

/** The name by which a person can tell the holding from all others that are on the books now. */
export const nameIn = ({ holdings }: Book, holding: Holding) =>
  distinctName(
    holding,
    holding.account,
    holdings.filter((other) => other.name === holding.name && isActive(other)),
  );

/** An account exists while a holding is filed under its name, so the name also makes its id. */
export const accountIdOf = (name: string) => Buffer.from(name).toString('base64url');

const RESTATING_MS = 3000;

/**
 * Whether a reader's share was changed a moment ago. The figures are right at once here, but the hosted
 * service takes a pause to work them out anew, and the interface has to show that.
 */
export function isRestating({ holdings }: Book, now: Date): boolean {
  const since = new Date(now.getTime() - RESTATING_MS).toISOString();
  return holdings.some(({ shareChangedAt }) => shareChangedAt !== null && shareChangedAt > since);
}

/** Whether `holding` inside `parentId` would end up inside itself. */
export function closesLoop(book: Book, holding: Holding, parentId: string | null): boolean {
  for (let above = book.find(parentId); above; above = book.find(above.parentId)) {
    if (above.id === holding.id) return true;
  }
  return false;
}
