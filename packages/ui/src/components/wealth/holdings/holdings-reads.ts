import type { ApiClient } from '@orvelle/app-core/api/api-routes.ts';
import { requestHoldingsPage } from '@orvelle/app-core/wealth/holdings/read-holdings.ts';
import { WEALTH_QUERY_ROOT } from '@orvelle/app-core/wealth/stale-reads.ts';
import { utcToday } from '@orvelle/app-core/wealth/today.ts';
import type { HoldingStatus } from '@orvelle/wealth/vocab/record.ts';
import type { HoldingListPage } from '@orvelle/wealth/wire/holdings.ts';
import { refusalKey } from '../api.ts';

const ERROR_KEY = 'wealth.holdings.load_failed';

/** Where the route keeps the book's first page. */
export const HOLDINGS_QUERY_KEY = [WEALTH_QUERY_ROOT, 'holdings'];

export interface DatedPage extends HoldingListPage {
  /** The day it was read on: the application stays open for days. */
  today: string;
}

class RefusedReadError extends Error {
  override name = 'RefusedReadError';
}

/** The message key of a failed read. */
export const errorKeyOf = (error: Error | null) =>
  error instanceof RefusedReadError ? error.message : ERROR_KEY;

/** Rejects when it is refused, as the query cache wants it. */
export async function readHoldingsPage(
  api: ApiClient,
  status: HoldingStatus,
  cursor: string | null = null,
  signal?: AbortSignal,
): Promise<DatedPage> {
  const response = await requestHoldingsPage(api, status, cursor, signal);
  if (!response.ok) throw new RefusedReadError(await refusalKey(response, ERROR_KEY));
  return { today: utcToday(), ...(await response.json()) };
}
