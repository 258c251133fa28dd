import type { DecimalString } from '../decimal.ts';
import type {
  BankAccountStatus,
  BankConnectionStatus,
  BankPauseReason,
  ClientSurface,
  CustomerType,
  ImportAccountStatus,
  ImportStatus,
} from '../vocab/banks.ts';

/** The answer of GET /wealth/banks. A 404 says that bank connections are closed for the reader. */
export interface BanksOverview {
  connections: BankConnection[];
  /** Where a bank can be connected now. */
  countries: BankCountry[];
  /** The country that the picker opens on. */
  defaultCountry?: string | null;
  credits: { enoughForOneAccount: boolean };
  /** An application of the reader's own at the provider, and the address to register in it. */
  ownApp: { available: boolean; app?: OwnBankApp | null; redirectUrl: string };
}

interface BankCountry {
  country: string;
  creditsPerAccountMonth: DecimalString;
}

export interface OwnBankApp {
  name: string;
  active: boolean;
  appIdMasked: string;
  createdAt: string;
}

export interface BankConnection {
  id: string;
  status: BankConnectionStatus;
  institution: { id: string; name: string; logoUrl?: string | null; country: string };
  customerType: CustomerType;
  usesOwnApp: boolean;
  /** The day the consent ends. */
  accessEndsOn?: string | null;
  accessEndingSoon: boolean;
  /** Days since the last successful update. */
  staleDays?: number | null;
  lastSyncedAt?: string | null;
  /** Null while a refresh is allowed. */
  canRefreshAt?: string | null;
  monthlyCredits: DecimalString;
  accounts: BankAccount[];
  import?: BankImport | null;
}

export interface BankAccount {
  id: string;
  name: string;
  currency: string;
  ibanMasked?: string | null;
  balance?: DecimalString | null;
  balanceAt?: string | null;
  status: BankAccountStatus;
  pausedReason?: BankPauseReason | null;
  sameAsCandidates: SameAsCandidate[];
}

/** A hand-kept holding that a bank's account may duplicate. */
export interface SameAsCandidate {
  id: string;
  name: string;
}

/** GET /wealth/banks/connections/:id/import */
export interface BankImport {
  status: ImportStatus;
  accounts: BankImportAccount[];
}

export interface BankImportAccount {
  bankAccountId: string;
  name: string;
  currency: string;
  status: ImportAccountStatus;
  /** How many are stored so far. */
  transactions: number;
  earliestOn?: string | null;
  /** How many months of values were rebuilt from the transactions. */
  historyMonths: number;
  /** Whether the account was matched to a holding that the reader had already. */
  linkedExisting: boolean;
  holding?: { name: string } | null;
}

export interface BankInstitution {
  id: string;
  name: string;
  logoUrl?: string | null;
  beta: boolean;
  customerTypes: CustomerType[];
  /** How long a consent lasts. */
  accessDays: number;
}

/** POST /wealth/banks/connect */
export interface BankConnectRequest {
  country: string;
  institutionId: string;
  customerType: CustomerType;
  /** The connection whose consent is renewed. Without it, a new one is made. */
  reconnectConnectionId?: string;
  origin: ClientSurface;
}

export type BankConnectStart =
  | { kind: 'redirect'; url: string }
  | { kind: 'widget'; publishableKey: string; token: string; state: string };

/** POST /wealth/banks/connect/complete, after a widget has collected the accounts in place. */
export interface BankConnectCompletion {
  state: string;
  sessionRef: string;
}

export interface BankConnectCompleted {
  connectionId?: string | null;
  /** The code that the wealth settings show, when the connection failed. */
  error?: string | null;
}

/** PUT /wealth/banks/own-app */
export interface OwnBankAppForm {
  applicationId: string;
  /** In PEM. */
  privateKey: string;
}

export interface OwnBankAppSaved {
  /** It holds "INACTIVE" when the application is saved but not yet active at the provider. */
  warnings?: string[];
}

/** POST /wealth/banks/accounts/:id/merge */
export interface BankMergeRequest {
  holdingId: string;
  idempotencyKey: string;
}

export interface BankMergeAnswer {
  /**
   * "merged", or "unchanged" where the account feeds that holding already. Only a merge can be undone by its
   * receipt.
   */
  mode: string;
  receiptId?: string | null;
}
