import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { useDebounced } from '@orvelle/app-core/hooks/use-debounced.ts';
import { readAgain } from '@orvelle/app-core/query/read-again.ts';
import { useRead } from '@orvelle/app-core/query/use-read.ts';
import {
  EMPTY_TRANSACTION_FILTERS,
  type TransactionFilters,
  transactionQuery,
} from '@orvelle/app-core/wealth/spending/transactions.ts';
import type { DaySpan, SpendingTransaction, TransactionPage } from '@orvelle/wealth/wire/spending.ts';
import { hashKey, useQueryClient } from '@tanstack/react-query';
import { useCallback, useState } from 'react';
import { useWealthApi } from '../api.ts';
import { useLastKnownScope } from '../last-known.ts';
import { useLastSettled } from '../workspace.ts';
import { useStandingAnswer } from './use-standing-answer.ts';

const SEARCH_DEBOUNCE_MS = 300;
const PAGE_SIZE = 50;

/** Not one of the reads of the books: every change to those would cut the list back to its first page. */
const QUERY_ROOT = 'spending-transactions';

const NOTHING: Omit<TransactionPage, 'baseCurrency'> = { rows: [], total: 0, nextCursor: null };

export type TransactionList = ReturnType<typeof useSpendingTransactions>;

/** The list and its own filters. Further pages and saved notes go into the first page's cached answer. */
export function useSpendingTransactions(period: DaySpan | null, pageAccounts: readonly string[]) {
  const api = useWealthApi();
  const queryClient = useQueryClient();
  const scope = useLastKnownScope();
  const { filters, inForce, setFilters } = useFilters();
  const query = transactionQuery(inForce, period, pageAccounts, { limit: PAGE_SIZE });
  const key = [QUERY_ROOT, useLastSettled(scope)];

  const read = useRead<typeof NOTHING>({
    key,
    args: [query],
    read:
      scope !== null
        ? async (options) =>
            query ? readAnswer(api.wealth.spending.transactions.$get({ query }, options)) : NOTHING
        : null,
    holdsOver: true,
    staleTime: 0,
    // Nothing keeps an answer up to date once it has left the screen.
    gcTime: 0,
    retry: false,
  });
  const page = useStandingAnswer(read);
  const cursor = page?.nextCursor;
  const nextPage = hashKey([key, query, cursor]);
  const [awaitedPage, setAwaitedPage] = useState<string | null>(null);

  async function loadMore() {
    if (!query || !cursor || read.isLoading) return;
    setAwaitedPage(nextPage);
    // A failure changes nothing: "Show more" can be pressed again.
    const more = await readAnswer(
      api.wealth.spending.transactions.$get({ query: { ...query, cursor } }),
    ).catch(() => null);
    queryClient.setQueryData<typeof NOTHING>([...key, query], (shown) =>
      more && shown?.nextCursor === cursor
        ? { ...shown, rows: [...shown.rows, ...more.rows], nextCursor: more.nextCursor }
        : undefined,
    );
    setAwaitedPage((awaited) => (awaited === nextPage ? null : awaited));
  }

  function showSaved(saved: SpendingTransaction) {
    queryClient.setQueriesData<typeof NOTHING>(
      { queryKey: key },
      (shown) => shown && { ...shown, rows: shown.rows.map((row) => (row.id === saved.id ? saved : row)) },
    );
    // An answer that is on its way may be from before the note, so the list is asked for once more.
    void readAgain(queryClient, { queryKey: key, fetchStatus: 'fetching' });
  }

  return {
    rows: page?.rows ?? NOTHING.rows,
    total: page?.total ?? null,
    hasMore: Boolean(cursor),
    isLoading: read.isLoading || (!page && !read.error),
    isHeldOver: page !== null && read.isHeldOver,
    isLoadingMore: awaitedPage === nextPage,
    failed: read.error !== null,
    filters,
    isFiltered: filters.q.trim() !== '' || filters.merchantIds.length + filters.accountIds.length > 0,
    setFilters,
    loadMore,
    reload: read.refresh,
    showSaved,
  };
}

/** A search waits for a pause in typing. Emptying it never does. */
function useFilters() {
  const [{ filters, emptyings }, setState] = useState({ filters: EMPTY_TRANSACTION_FILTERS, emptyings: 0 });
  const q = useDebounced(filters.q, SEARCH_DEBOUNCE_MS, emptyings);
  return {
    filters,
    inForce: { ...filters, q },
    setFilters: useCallback(
      (next: TransactionFilters) =>
        setState(({ emptyings }) => ({ filters: next, emptyings: emptyings + Number(!next.q.trim()) })),
      [],
    ),
  };
}
