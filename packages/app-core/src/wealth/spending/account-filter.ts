import { distinctName } from '@orvelle/wealth/distinct-name.ts';
import type { SpendingAccount, SpendingTransaction } from '@orvelle/wealth/wire/spending.ts';

export const ALL_ACCOUNTS = 'all';

export interface AccountFilterOption {
  value: string;
  label: string | null;
  kind: 'all' | 'bank' | 'account';
}

const bankValue = ({ connectionId }: SpendingAccount) => `bank:${connectionId}`;
const accountValue = ({ id }: SpendingAccount) => `account:${id}`;

export const accountLabel = (account: SpendingTransaction['account'], accounts: readonly SpendingAccount[]) =>
  distinctName(account, accounts.find(({ id }) => id === account.id)?.bank, accounts);

/** Offers all accounts, each one, and a bank where it stands for more than one. */
export function accountFilterOptions(accounts: readonly SpendingAccount[]): AccountFilterOption[] {
  const options: AccountFilterOption[] = [{ value: ALL_ACCOUNTS, label: null, kind: 'all' }];
  for (const [value, ofBank] of Map.groupBy(accounts, bankValue)) {
    if (ofBank.length > 1) options.push({ value, label: ofBank[0]?.bank ?? '', kind: 'bank' });
    for (const account of ofBank) {
      // Several accounts of one bank stand below its name.
      const label = ofBank.length > 1 ? account.name : accountLabel(account, accounts);
      options.push({ value: accountValue(account), label, kind: 'account' });
    }
  }
  return options;
}

/** The accounts of a filter. None means all, also where the filter's accounts have left the list. */
export const accountFilterIds = (value: string, accounts: readonly SpendingAccount[]): string[] =>
  accounts
    .filter((account) => value === bankValue(account) || value === accountValue(account))
    .map(({ id }) => id);
