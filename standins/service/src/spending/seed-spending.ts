import { addDays, addMonths } from '@orvelle/wealth/calendar.ts';
import type { BankStore, StoredAccount } from '../banks/bank-store.ts';
import type { Clock } from '../clock.ts';
import { HOUSEHOLD_ID } from '../people.ts';
import { inventBookings, inventPurchases } from './invent-bookings.ts';
import type { SpendingStore } from './spending-store.ts';

const MONTHS = 14;
const ACCESS_DAYS_LEFT = 120;

export const HOUSEHOLD_BANK_ID = 'connection-nordbank';

const atNordbank = { connectionId: HOUSEHOLD_BANK_ID, currency: 'EUR' };

const CURRENT: StoredAccount = {
  ...atNordbank,
  id: 'nordbank-current',
  name: 'Current account',
  kind: 'CHECKING',
  ibanMasked: 'LT•• •••• 4417',
  holdingId: 'current-account',
};

const SAVINGS: StoredAccount = {
  ...atNordbank,
  id: 'nordbank-savings',
  name: 'Rainy-day savings',
  kind: 'SAVINGS',
  ibanMasked: 'LT•• •••• 9052',
  holdingId: 'savings',
};

const RULES = [
  [{ id: 'bauhof-tessin', name: 'Bauhof Tessin' }, 'Home'],
  [{ id: 'backerei-korn', name: 'Bäckerei Korn' }, 'Eating out'],
] as const;

const historyUntil = (today: string) => ({ from: addMonths(today, -MONTHS), to: today });

const invented = (account: StoredAccount, connectedOn: string) => ({
  ...account,
  seed: account.id,
  connectedOn,
});

/** The household's bank, with its transactions and rules. */
export function seedSpending(banks: BankStore, store: SpendingStore, clock: Clock) {
  const today = clock.today();
  banks.saveConnection(HOUSEHOLD_ID, {
    id: HOUSEHOLD_BANK_ID,
    status: 'ACTIVE',
    institution: { id: 'lt-nordbank', name: 'Nordbank', logoUrl: null, country: 'LT' },
    customerType: 'PERSONAL',
    usesOwnApp: true,
    connectedOn: today,
    accessEndsOn: addDays(today, ACCESS_DAYS_LEFT),
    lastSyncedAt: clock.now().toISOString(),
  });
  const categories = store.categories(HOUSEHOLD_ID);
  for (const [merchant, category] of RULES)
    store.saveRule(HOUSEHOLD_ID, merchant, categories.find(({ name }) => name === category)!.id);
  for (const account of [CURRENT, SAVINGS]) {
    banks.saveAccount(HOUSEHOLD_ID, account);
    store.addTransactions(
      HOUSEHOLD_ID,
      account.id,
      inventBookings(invented(account, today), historyUntil(today)),
    );
  }
}

/** Adds purchases until the household has so many transactions. */
export function fillHousehold(store: SpendingStore, today: string, total: number) {
  const own = store.transactions(HOUSEHOLD_ID).filter(({ reference }) => !reference.startsWith('more-'));
  const purchases = inventPurchases(invented(CURRENT, today), historyUntil(today), total - own.length);
  store.addTransactions(HOUSEHOLD_ID, CURRENT.id, purchases);
}
