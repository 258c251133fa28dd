import type { BillingStatusBody } from '../billing/billing-status.ts';
import type { Outlines } from './outline.ts';

export const BILLING_HISTORY_TYPES = [
  'refund',
  'credit_purchase',
  'credit_usage',
  'credit_adjustment',
  'plan_change',
  'recurring_credits',
  'product_purchase',
  'product_adjustment',
] as const;

export type BillingHistoryType = (typeof BILLING_HISTORY_TYPES)[number];

export interface BillingHistoryStep {
  id: string;
  createdAt: string;
  description: string;
  /** In credits. A debit is negative. */
  amount: number | string;
  creditsAfter: number | string;
}

export interface BillingHistoryRow extends BillingHistoryStep {
  type: BillingHistoryType;
  /** What produced a debit, such as "ai.chat". */
  feature: string | null;
  /** Who booked it. */
  source: string;
  stripeInvoiceId?: string | null;
  polarOrderId?: string | null;
  /** On a line that folds the entries of one AI run, which are its `steps`. */
  run?: { title: string | null; stepCount: number };
  steps?: BillingHistoryStep[];
}

export interface BillingHistoryPage {
  logs: BillingHistoryRow[];
  /** Under the filter, on all pages. */
  total: number;
}

export interface InvoiceLinks {
  url: string;
  /** Null where the payment provider serves none. */
  pdfUrl?: string | null;
}

interface AutomationMinutes {
  usedMinutes: number;
  /** Null without an allowance. */
  includedMinutes: number | null;
}

export interface BillingRoutes {
  /** Of whoever pays for the active workspace. */
  '/billing/status': { get: { answer: BillingStatusBody } };
  /** The reader's own balance. */
  '/billing/user-status': { get: { answer: { credits?: number | string | null } } };
  /** Its reader checks the body: see `isAutoTopUpSettings`. */
  '/billing/auto-topup': { get: { answer: unknown } };
  '/billing/history': {
    get: { query: { limit: string; offset: string; type?: BillingHistoryType }; answer: BillingHistoryPage };
  };
  '/billing/invoice/:logId': { get: { answer: InvoiceLinks } };
  '/ai/automations/minutes': { get: { answer: { minutes: AutomationMinutes | null } } };
}

const HISTORY_STEP = {
  id: 'string',
  createdAt: 'string',
  description: 'string',
  amount: 'any',
  creditsAfter: 'any',
} as const;

export const billingAnswers = {
  '/billing/status': {
    entityId: 'string',
    isActive: 'boolean',
    hasCredits: 'boolean',
    'fundedBy?': 'object',
  },
  '/billing/user-status': {},
  '/billing/history': {
    logs: [{ ...HISTORY_STEP, type: 'string', source: 'string', 'run?': 'object', 'steps?': [HISTORY_STEP] }],
    total: 'number',
  },
  '/billing/invoice/:logId': { url: 'string' },
  '/ai/automations/minutes': { 'minutes?': { usedMinutes: 'number' } },
} satisfies Outlines<BillingRoutes>;
