import { guard } from './guard.ts';

export const TRANSACTION_STATUSES = ['BOOKED', 'PENDING'] as const;
export type TransactionStatus = (typeof TRANSACTION_STATUSES)[number];
/** @public */
export const isTransactionStatus = guard(TRANSACTION_STATUSES);

export const TRANSACTION_KINDS = ['SPEND', 'INCOME', 'TRANSFER', 'REFUND', 'FEE'] as const;
export type TransactionKind = (typeof TRANSACTION_KINDS)[number];
/** @public */
export const isTransactionKind = guard(TRANSACTION_KINDS);

export const TRANSFER_KINDS = ['EXCHANGE', 'TOPUP', 'OWN_NAME', 'INVESTMENT', 'CASH'] as const;
export type TransferKind = (typeof TRANSFER_KINDS)[number];
/** @public */
export const isTransferKind = guard(TRANSFER_KINDS);

export const CATEGORY_SOURCES = ['RULE', 'MCC', 'DICTIONARY', 'AI', 'USER', 'BANK', 'PROVIDER'] as const;
export type CategorySource = (typeof CATEGORY_SOURCES)[number];
/** @public */
export const isCategorySource = guard(CATEGORY_SOURCES);

export const CATEGORY_FLOWS = ['SPEND', 'INCOME', 'TRANSFER'] as const;
export type CategoryFlow = (typeof CATEGORY_FLOWS)[number];
/** @public */
export const isCategoryFlow = guard(CATEGORY_FLOWS);

export const RULE_FIELDS = ['MERCHANT', 'COUNTERPARTY', 'DESCRIPTION'] as const;
export type RuleField = (typeof RULE_FIELDS)[number];
/** @public */
export const isRuleField = guard(RULE_FIELDS);

export const RULE_ORIGINS = ['USER', 'AI_TOOL'] as const;
export type RuleOrigin = (typeof RULE_ORIGINS)[number];
/** @public */
export const isRuleOrigin = guard(RULE_ORIGINS);

export const RECURRING_CADENCES = ['WEEKLY', 'BIWEEKLY', 'MONTHLY', 'QUARTERLY', 'YEARLY'] as const;
export type RecurringCadence = (typeof RECURRING_CADENCES)[number];
/** @public */
export const isRecurringCadence = guard(RECURRING_CADENCES);

export const MONEY_DIRECTIONS = ['OUT', 'IN'] as const;
export type MoneyDirection = (typeof MONEY_DIRECTIONS)[number];
/** @public */
export const isMoneyDirection = guard(MONEY_DIRECTIONS);

export const RECURRING_STATES = ['ACTIVE', 'PRICE_UP', 'MAYBE_ENDED', 'CANCELLED', 'DISMISSED'] as const;
export type RecurringState = (typeof RECURRING_STATES)[number];
/** @public */
export const isRecurringState = guard(RECURRING_STATES);

export const RECURRING_DECISIONS = ['CONFIRMED', 'DISMISSED', 'CANCELLED'] as const;
export type RecurringDecision = (typeof RECURRING_DECISIONS)[number];
/** @public */
export const isRecurringDecision = guard(RECURRING_DECISIONS);

export const RECURRING_CATEGORIES = ['MUSIC', 'VIDEO', 'CLOUD_STORAGE', 'AI', 'NEWS', 'FITNESS'] as const;
export type RecurringCategory = (typeof RECURRING_CATEGORIES)[number];
/** @public */
export const isRecurringCategory = guard(RECURRING_CATEGORIES);
