import { guard } from './guard.ts';

/** Lower case on the wire, unlike the other vocabularies. */
export const BANK_PROVIDERS = ['enablebanking', 'stripe'] as const;
export type BankProvider = (typeof BANK_PROVIDERS)[number];
/** @public */
export const isBankProvider = guard(BANK_PROVIDERS);

export const BANK_CONNECTION_STATUSES = [
  'PENDING',
  'ACTIVE',
  'EXPIRED',
  'REVOKED',
  'ERROR',
  'DISCONNECTED',
] as const;
export type BankConnectionStatus = (typeof BANK_CONNECTION_STATUSES)[number];
/** @public */
export const isBankConnectionStatus = guard(BANK_CONNECTION_STATUSES);

export const CUSTOMER_TYPES = ['PERSONAL', 'BUSINESS'] as const;
export type CustomerType = (typeof CUSTOMER_TYPES)[number];
/** @public */
export const isCustomerType = guard(CUSTOMER_TYPES);

export const BANK_ACCOUNT_KINDS = ['CHECKING', 'SAVINGS', 'CARD', 'LOAN', 'OTHER'] as const;
export type BankAccountKind = (typeof BANK_ACCOUNT_KINDS)[number];
/** @public */
export const isBankAccountKind = guard(BANK_ACCOUNT_KINDS);

export const BANK_ACCOUNT_STATUSES = ['ACTIVE', 'PAUSED', 'CLOSED'] as const;
export type BankAccountStatus = (typeof BANK_ACCOUNT_STATUSES)[number];
/** @public */
export const isBankAccountStatus = guard(BANK_ACCOUNT_STATUSES);

export const BANK_PAUSE_REASONS = ['CREDITS'] as const;
export type BankPauseReason = (typeof BANK_PAUSE_REASONS)[number];
/** @public */
export const isBankPauseReason = guard(BANK_PAUSE_REASONS);

export const IMPORT_STATUSES = ['IDLE', 'RUNNING', 'DONE', 'PARTIAL', 'FAILED'] as const;
export type ImportStatus = (typeof IMPORT_STATUSES)[number];
/** @public */
export const isImportStatus = guard(IMPORT_STATUSES);

export const IMPORT_ACCOUNT_STATUSES = ['QUEUED', 'RUNNING', 'DONE', 'FAILED', 'PAUSED', 'SKIPPED'] as const;
export type ImportAccountStatus = (typeof IMPORT_ACCOUNT_STATUSES)[number];
/** @public */
export const isImportAccountStatus = guard(IMPORT_ACCOUNT_STATUSES);

/** The client a bank connection is started from. */
export const CLIENT_SURFACES = ['WEB', 'DESKTOP', 'MOBILE'] as const;
export type ClientSurface = (typeof CLIENT_SURFACES)[number];
/** @public */
export const isClientSurface = guard(CLIENT_SURFACES);

export const BANK_ERROR_KINDS = [
  'EXPIRED',
  'REVOKED',
  'RATE_LIMITED',
  'USER_ACTION_REQUIRED',
  'TEMPORARY',
  'INVALID',
] as const;
export type BankErrorKind = (typeof BANK_ERROR_KINDS)[number];
/** @public */
export const isBankErrorKind = guard(BANK_ERROR_KINDS);

/** Whose provider application a connection runs through: the product's or the reader's. */
export const BANK_APP_KINDS = ['PLATFORM', 'OWN'] as const;
export type BankAppKind = (typeof BANK_APP_KINDS)[number];
/** @public */
export const isBankAppKind = guard(BANK_APP_KINDS);
