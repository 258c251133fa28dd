import type { Book } from '../../wealth/ledger/book.ts';

const GET_STARTED =
  'The books are empty. Ask what the user owns and owes (accounts, investments, a home, a car, a pension, loans) and ' +
  'what each is worth, then save all of it in one wealth_upsert call with a holdings list.';

export const getStartedOn = ({ holdings }: Book) => holdings.length === 0 && { getStarted: GET_STARTED };
