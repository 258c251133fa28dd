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
  /** What the credits were spent on, such as "ai.chat". Null for an entry that is no usage. */
  feature?: string | null;
  /** Who booked the entry, such as "stripe" or "system". */
  source: string;
  stripeInvoiceId?: string | null;
  polarOrderId?: string | null;
  /** Set on a line that stands for all entries of one AI run. These are its `steps`. */
  run?: { title?: string | null; stepCount: number } | null;
  steps?: BillingHistoryStep[] | null;
}

export interface BillingHistoryPage {
  logs: BillingHistoryRow[];
  /** How many rows match the filter, on all pages. */
  total: number;
}

export interface InvoiceLinks {
  url: string;
  /** Null where the payment provider serves none. */
  pdfUrl?: string | null;
}

export interface AutomationMinutes {
  usedMinutes: number;
  /** Null where the plan has no allowance. */
  includedMinutes?: number | null;
}

export type ServedAmount = number | string | null;

/** The standing of whoever pays for the active workspace. */
export interface PayerStatus {
  entityId: string;
  /** Missing where the service withholds it, since the viewer spends the balance of somebody else. */
  credits?: ServedAmount;
  /** The part of the balance that came with the plan, and expires at `planExpiresAt`. */
  planCredits?: ServedAmount;
  planExpiresAt?: string | null;
  /** The owner who pays, when that is not the viewer. */
  fundedBy?: { userId: string; name: string } | null;
  isActive: boolean;
  hasCredits: boolean;
}

export interface BillingRoutes {
  '/billing/status': { get: { answer: PayerStatus } };
  /** The reader's own balance. */
  '/billing/user-status': { get: { answer: { credits?: ServedAmount } } };
  /** Whoever reads the answer checks its shape, with `isAutoTopUpSettings`. */
  '/billing/auto-topup': { get: { answer: unknown } };
  '/billing/history': {
    get: { query: { limit: string; offset: string; type?: BillingHistoryType }; answer: BillingHistoryPage };
  };
  '/billing/invoice/:logId': { get: { answer: InvoiceLinks } };
  '/ai/automations/minutes': { get: { answer: { minutes?: AutomationMinutes | null } } };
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
    'planExpiresAt?': 'string',
    'fundedBy?': { userId: 'string', name: 'string' },
  },
  '/billing/user-status': {},
  '/billing/history': {
    logs: [
      {
        ...HISTORY_STEP,
        type: 'string',
        source: 'string',
        'run?': { stepCount: 'number' },
        'steps?': [HISTORY_STEP],
      },
    ],
    total: 'number',
  },
  '/billing/invoice/:logId': { url: 'string' },
  '/ai/automations/minutes': { 'minutes?': { usedMinutes: 'number' } },
} satisfies Outlines<BillingRoutes>;
