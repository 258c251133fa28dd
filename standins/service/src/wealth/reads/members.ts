import type { MembersAnswer } from '@orvelle/wealth/wire/owners.ts';
import type { Book } from '../ledger/book.ts';
import { figure, sumKnown } from '../ledger/money.ts';
import { signedPart, stakesOn } from '../ledger/worth.ts';

/** The user who owns the workspace. */
export interface Holder {
  id: string;
  name: string;
}

export const holderParty = ({ id, name }: Holder) =>
  ({ id: `holder-${id}`, kind: 'MEMBER', label: name, userId: id }) as const;

/** No route assigns a share to a co-owner, so all of it is the holder's. */
export function membersOf(book: Book, holder: Holder, today: string): MembersAnswer {
  const netWorth = figure(sumKnown(stakesOn(book, today).map(signedPart)));
  return {
    baseCurrency: book.baseCurrency,
    parties: [
      { ...holderParty(holder), sharePct: '100', netWorth, band: null },
      ...book.parties.map((party) => ({
        ...party,
        userId: null,
        sharePct: null,
        netWorth: null,
        band: null,
      })),
    ],
  };
}
