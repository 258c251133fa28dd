import { addDays } from '@orvelle/wealth/calendar.ts';
import { HOUSEHOLD_ID } from '../people.ts';
import type { Deps } from '../request-context.ts';
import { figure } from '../wealth/ledger/money.ts';
import { openStore } from '../wealth/store.ts';
import type { BankStore, StoredAccount } from './bank-store.ts';
import { holdingFedBy } from './feed.ts';

const ACCESS_DAYS_LEFT = 120;

export const HOUSEHOLD_BANK_ID = 'connection-nordbank';

const atNordbank = {
  connectionId: HOUSEHOLD_BANK_ID,
  currency: 'EUR',
  balance: null,
  importStatus: 'DONE',
} as const;

export const CURRENT: StoredAccount = {
  ...atNordbank,
  id: 'nordbank-current',
  name: 'Current account',
  kind: 'CHECKING',
  ibanMasked: 'LT•• •••• 4417',
};

export const SAVINGS: StoredAccount = {
  ...atNordbank,
  id: 'nordbank-savings',
  name: 'Rainy-day savings',
  kind: 'SAVINGS',
  ibanMasked: 'LT•• •••• 9052',
};

/** The household's app and bank. The balances are those of its seeded books. */
export function seedBanks({ database, clock }: Deps, store: BankStore) {
  const today = clock.today();
  const now = clock.now().toISOString();
  const book = openStore(database).book(HOUSEHOLD_ID);
  store.saveApp(HOUSEHOLD_ID, { applicationId: 'household-app-7c21', active: true, createdAt: now });
  store.saveConnection(HOUSEHOLD_ID, {
    id: HOUSEHOLD_BANK_ID,
    status: 'ACTIVE',
    institution: { id: 'lt-nordbank', name: 'Nordbank', logoUrl: null, country: 'LT' },
    customerType: 'PERSONAL',
    usesOwnApp: true,
    connectedOn: today,
    accessEndsOn: addDays(today, ACCESS_DAYS_LEFT),
    lastSyncedAt: now,
  });
  for (const account of [CURRENT, SAVINGS]) {
    const amount = figure(holdingFedBy(book, account)!.latest.value!);
    store.saveAccount(HOUSEHOLD_ID, { ...account, balance: { amount, readAt: now } });
  }
}
