import { isObjectLike } from '@orvelle/utils/helpers/records.ts';
import type { ApiClient } from '../api/api-routes.ts';
import {
  BILLING_HISTORY_TYPES,
  type BillingHistoryPage,
  type BillingHistoryType,
  type PayerStatus,
  type ServedAmount,
} from '../api/billing-routes.ts';
import { readAnswer, readRefusal } from '../api/read-answer.ts';

/** A `PayerStatus` whose amounts are numbers. What the service has left out is null. */
export interface BillingStatus extends Required<PayerStatus> {
  credits: number | null;
  planCredits: number | null;
}

export interface OwnBilling {
  /** Null when the service names no balance. */
  credits: number | null;
}

export interface AutoTopUpSettings {
  enabled: boolean;
  threshold: number;
  amount: number;
}

export interface BillingHistoryRequest {
  pageSize: number;
  /** From 0. */
  pageIndex: number;
  type: BillingHistoryType | 'all';
}

const isBillingHistoryType = (value: unknown): value is BillingHistoryType =>
  BILLING_HISTORY_TYPES.some((type) => type === value);

const isAutoTopUpSettings = (value: unknown): value is AutoTopUpSettings =>
  isObjectLike(value) &&
  typeof value.enabled === 'boolean' &&
  typeof value.threshold === 'number' &&
  typeof value.amount === 'number';

/** Null for what is no number, since an unknown balance is not an empty one. */
function toCredits(amount?: ServedAmount) {
  const credits = Number.parseFloat(String(amount));
  return Number.isNaN(credits) ? null : credits;
}

/** Null when the session has ended. It signs nobody out, which is left to `useBilling` in the sidebar. */
export async function fetchBillingStatus(client: ApiClient): Promise<BillingStatus | null> {
  const response = await client.billing.status.$get();
  if (response.status === 401) return null;
  const status = await readAnswer(response);
  return {
    ...status,
    credits: toCredits(status.credits),
    planCredits: toCredits(status.planCredits),
    planExpiresAt: status.planExpiresAt ?? null,
    fundedBy: status.fundedBy ?? null,
  };
}

export async function fetchOwnBilling(client: ApiClient): Promise<OwnBilling> {
  const { credits } = await readAnswer(client.billing['user-status'].$get());
  return { credits: toCredits(credits) };
}

/** Null where the service offers no automatic top-up. */
export async function fetchAutoTopUpSettings(client: ApiClient): Promise<AutoTopUpSettings | null> {
  const response = await client.billing['auto-topup'].$get();
  // A fault says nothing about the feature, and the read is made again.
  if (response.status >= 500) throw await readRefusal(response);
  const body = response.ok ? await response.json() : null;
  return isAutoTopUpSettings(body) ? body : null;
}

export async function fetchBillingHistory(
  client: ApiClient,
  { pageSize, pageIndex, type }: BillingHistoryRequest,
): Promise<BillingHistoryPage> {
  const query = {
    limit: String(pageSize),
    offset: String(pageIndex * pageSize),
    ...(isBillingHistoryType(type) && { type }),
  };
  const { logs, total } = await readAnswer(client.billing.history.$get({ query }));
  return { logs, total };
}

export const fetchInvoiceLinks = (client: ApiClient, logId: string) =>
  readAnswer(client.billing.invoice[':logId'].$get({ param: { logId } }));
