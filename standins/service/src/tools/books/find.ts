import { folded } from '@orvelle/wealth/normalize.ts';
import { invalid, Refusal, wealthRefusal } from '../../refusal.ts';
import type { Book } from '../../wealth/ledger/book.ts';
import { type Holding, isActive } from '../../wealth/ledger/holding.ts';
import { holdingsMatching } from '../../wealth/reads/holding-list.ts';
import { activeHoldingIn } from '../../wealth/writes/desk.ts';
import { InvalidInput } from '../read-input.ts';

const MAX_CHOICES = 10;

export const choicesOf = (holdings: Holding[]) =>
  holdings
    .slice(0, MAX_CHOICES)
    .map(({ id, name, type, account }) => ({ id, name, type: type.label, account }));

/**
 * Finds a holding by its id or whole name. A part of a name only brings up choices, since a write
 * must never land on a guess.
 */
export function holdingNamed(book: Book, wanted: string, isPreferred = isActive): Holding {
  const byId = book.find(wanted);
  if (byId) return byId;
  const name = folded(wanted);
  const named = book.holdings.filter((holding) => folded(holding.name) === name);
  const candidates = named.some(isPreferred) ? named.filter(isPreferred) : named;
  if (candidates.length > 1)
    throw new Refusal(409, 'AMBIGUOUS', `Several holdings are called "${wanted}". Say which one is meant.`, {
      details: { choices: choicesOf(candidates) },
    });
  if (candidates[0]) return candidates[0];
  throw wealthRefusal('not_found', `We could not find a holding "${wanted}".`, {
    choices: choicesOf(holdingsMatching(book.holdings.filter(isPreferred), wanted)),
  });
}

export const activeHoldingNamed = (book: Book, wanted: string) =>
  activeHoldingIn(book, holdingNamed(book, wanted).id);

export function holdingAskedFor({ holding_id, holding }: { holding_id?: string; holding?: string }): string {
  const wanted = holding_id ?? holding;
  if (!wanted) throw new InvalidInput('holding_id or holding is required.');
  return wanted;
}

export function demandCurrency({ currency }: Holding, given: string | undefined) {
  if (given && given !== currency)
    throw invalid(`That figure is in ${given}, and this holding is kept in ${currency}.`);
}
