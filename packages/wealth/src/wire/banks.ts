import type { DecimalString } from '../decimal.ts';
import type { BankConnectionStatus } from '../vocab/banks.ts';

/** The answer of GET /wealth/banks. A 404 says that bank connections are closed for the reader. */
export interface BanksOverview {
  connections: { status: BankConnectionStatus }[];
  /** Where a bank can be connected now, with the price of one account for one month. */
  countries: { country: string; creditsPerAccountMonth: DecimalString }[];
  /** An application of the reader's own at the provider. */
  ownApp: { available: boolean; app: { name: string; active: boolean } | null };
}
