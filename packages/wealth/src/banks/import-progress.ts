import type { ImportAccountStatus } from '../vocab/banks.ts';

const SETTLED_IMPORT_STATES: readonly ImportAccountStatus[] = ['DONE', 'FAILED', 'PAUSED', 'SKIPPED'];

export interface ImportProgress {
  done: number;
  total: number;
  transactions: number;
}

export const importAccountMoving = (status: ImportAccountStatus): boolean =>
  !SETTLED_IMPORT_STATES.includes(status);

export function importProgress({
  accounts,
}: {
  accounts: readonly { status: ImportAccountStatus; transactions: number }[];
}): ImportProgress {
  return {
    done: accounts.filter(({ status }) => !importAccountMoving(status)).length,
    total: accounts.length,
    transactions: accounts.reduce((sum, { transactions }) => sum + transactions, 0),
  };
}
