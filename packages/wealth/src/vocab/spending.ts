import { guard } from './guard.ts';

const TRANSACTION_STATUSES = ['BOOKED', 'PENDING'] as const;
export type TransactionStatus = (typeof TRANSACTION_STATUSES)[number];
/** @public */
export const isTransactionStatus = guard(TRANSACTION_STATUSES);

const TRANSACTION_KINDS = ['SPEND', 'INCOME', 'TRANSFER', 'REFUND', 'FEE'] as const;
/** @public */
export const isTransactionKind = guard(TRANSACTION_KINDS);

const TRANSFER_KINDS = ['EXCHANGE', 'TOPUP', 'OWN_NAME', 'INVESTMENT', 'CASH'] as const;
/** @public */
export const isTransferKind = guard(TRANSFER_KINDS);

const CATEGORY_SOURCES = ['RULE', 'MCC', 'DICTIONARY', 'AI', 'USER', 'BANK', 'PROVIDER'] as const;
/** @public */
export const isCategorySource = guard(CATEGORY_SOURCES);

const CATEGORY_FLOWS = ['SPEND', 'INCOME', 'TRANSFER'] as const;
export type CategoryFlow = (typeof CATEGORY_FLOWS)[number];
/** @public */
export const isCategoryFlow = guard(CATEGORY_FLOWS);

const RULE_FIELDS = ['MERCHANT', 'COUNTERPARTY', 'DESCRIPTION'] as const;
/** @public */
export const isRuleField = guard(RULE_FIELDS);

const RULE_ORIGINS = ['USER', 'AI_TOOL'] as const;
/** @public */
export const isRuleOrigin = guard(RULE_ORIGINS);

const RECURRING_CADENCES = ['WEEKLY', 'BIWEEKLY', 'MONTHLY', 'QUARTERLY', 'YEARLY'] as const;
/** @public */
export const isRecurringCadence = guard(RECURRING_CADENCES);

export const MONEY_DIRECTIONS = ['OUT', 'IN'] as const;
export type MoneyDirection = (typeof MONEY_DIRECTIONS)[number];
/** @public */
export const isMoneyDirection = guard(MONEY_DIRECTIONS);

const RECURRING_STATES = ['ACTIVE', 'PRICE_UP', 'MAYBE_ENDED', 'CANCELLED', 'DISMISSED'] as const;
/** @public */
export const isRecurringState = guard(RECURRING_STATES);

const RECURRING_DECISIONS = ['CONFIRMED', 'DISMISSED', 'CANCELLED'] as const;
/** @public */
export const isRecurringDecision = guard(RECURRING_DECISIONS);

const RECURRING_CATEGORIES = ['MUSIC', 'VIDEO', 'CLOUD_STORAGE', 'AI', 'NEWS', 'FITNESS'] as const;
/** @public */
export const isRecurringCategory = guard(RECURRING_CATEGORIES);
