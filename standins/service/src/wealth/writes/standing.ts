import { toDecimalString } from '@orvelle/wealth/decimal.ts';
import type { HoldingCurrencyRequest } from '@orvelle/wealth/wire/holding-writes.ts';
import { wealthRefusal } from '../../refusal.ts';
import type { Draft } from '../ledger/entry.ts';
import type { Holding } from '../ledger/holding.ts';
import { aboveZero, invalid, readRate } from '../typed/figures.ts';
import { type Change, type Desk, draftFor, type Unkeyed } from './desk.ts';

const only = (draft: Draft): Change => ({ drafts: [draft], answer: {} });

export const confirm = (desk: Desk, holding: Holding) => only(draftFor(desk, holding, 'CONFIRM'));

export const archive = (desk: Desk, holding: Holding) =>
  only(draftFor(desk, holding, 'ARCHIVE', { exit: 'archived' }));

const NOT_RESTORABLE = {
  active: 'is already on your books.',
  sold: 'was sold. Undo the sale to bring it back.',
  given_up: 'was given away or written off. Undo that to bring it back.',
};

export function restore(desk: Desk, holding: Holding) {
  const standing = holding.latest.exit?.exit ?? 'active';
  if (standing !== 'archived') throw wealthRefusal('conflict', `This holding ${NOT_RESTORABLE[standing]}`);
  return only(draftFor(desk, holding, 'RESTORE'));
}

export function changeCurrency(desk: Desk, holding: Holding, request: Unkeyed<HoldingCurrencyRequest>) {
  const { currency, treatment, rate } = request;
  if (currency === holding.currency) throw invalid(`It is already kept in ${currency}.`);
  const conversionRate =
    treatment === 'CONVERT' ? toDecimalString(aboveZero(readRate(rate ?? ''))) : undefined;
  return only(draftFor(desk, holding, 'REDENOMINATE', { facts: { currency }, conversionRate }));
}
