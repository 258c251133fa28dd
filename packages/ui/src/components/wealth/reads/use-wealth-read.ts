import type { ApiClient } from '@orvelle/app-core/api/api-routes.ts';
import type { CallOptions } from '@orvelle/app-core/api/route-tree.ts';
import { WEALTH_QUERY_ROOT } from '@orvelle/app-core/wealth/stale-reads.ts';
import type { MessageKey } from '@orvelle/i18n/lib/message-key.ts';
import { hashKey, useQuery, useQueryClient } from '@tanstack/react-query';
import { useCallback, useMemo, useState } from 'react';
import { useWealthApi } from '../api.ts';
import { readLastKnown, rememberLastKnown, useLastKnownScope } from '../last-known.ts';
import { useWealthStorage } from '../storage.ts';

const ERROR_KEY = 'wealth.dashboard.error_body';

/** As much of a response as a read uses. */
type Reply<Answer> = { status: number } & ({ ok: false } | { ok: true; json(): Promise<Answer> });

interface WealthReadOptions<Answer> {
  /** Names the read in the query cache and on this device. */
  name: string;
  /** All else that the answer depends on. */
  args?: readonly unknown[];
  /** Null while the question cannot be put yet. */
  send: ((api: ApiClient, options: CallOptions) => Promise<Reply<Answer>>) | null;
  /** Keeps the last answer, whatever its `args`, on this device. It stands in until a live one is there. */
  keepsLastKnown?: boolean;
  /** An answer that the host already holds for the first paint. */
  initial?: Answer;
}

export interface WealthRead<Answer> {
  /** A failed read never empties it. */
  data: Answer | null;
  /** The instant at which `data` was stored on this device; null when it came from the service. */
  savedAt: string | null;
  /** Changes with every answer, also with one that says the same as the last. */
  answeredAt: number;
  isLoading: boolean;
  /** A read has settled since the question was put. Until then `data` is what was known before. */
  hasLoadedOnce: boolean;
  /** A message key, from a failed read until one succeeds. */
  error: MessageKey | null;
  /** Overtakes a read that is on its way, and answers whether the new one succeeded. */
  refresh(): Promise<boolean>;
}

/** One read of the books, made when its screen opens and whenever the workspace or the question changes. */
export function useWealthRead<Answer>(options: WealthReadOptions<Answer>): WealthRead<Answer> {
  const { name, args = [], send, keepsLastKnown = false } = options;
  const api = useWealthApi();
  const storage = useWealthStorage();
  const queryClient = useQueryClient();
  const { scope, isSettled } = useKnownScope();
  const queryKey = [WEALTH_QUERY_ROOT, name, scope, ...args];
  const question = hashKey(queryKey);

  const query = useQuery({
    queryKey,
    async queryFn({ signal }) {
      const response = await send?.(api, { signal });
      if (!response?.ok) throw new Error(`The ${name} read was refused with status ${response?.status}`);
      const answer = await response.json();
      if (keepsLastKnown && !signal.aborted) rememberLastKnown(storage, name, scope, answer);
      return answer;
    },
    enabled: isSettled && send !== null,
    staleTime: 0,
    retry: false,
    networkMode: 'always',
  });

  const refresh = useCallback(async () => {
    const asked = { queryKey: [WEALTH_QUERY_ROOT, name, scope], type: 'active' as const };
    // The cache would join a first read instead of overtaking it, though its answer may predate a change.
    await queryClient.cancelQueries({ ...asked, predicate: ({ state }) => state.data === undefined });
    return queryClient.refetchQueries(asked, { throwOnError: true }).then(
      () => true,
      () => false,
    );
  }, [queryClient, name, scope]);

  const [first] = useState({ scope, answer: options.initial });
  const initial = first.scope === scope ? first.answer : undefined;
  const live = query.data ?? initial;
  const wantsStored = keepsLastKnown && live === undefined;
  // Read anew for each question: the last one's answer has been stored since.
  const stored = useMemo(
    () => (wantsStored ? readLastKnown<Answer>(storage, name, scope) : null),
    [wantsStored, storage, name, scope, question],
  );

  // Without data the cache forgets a failure as soon as the next read starts.
  const hasFailed = query.isFetchedAfterMount && !query.isSuccess;
  return {
    data: live ?? stored?.body ?? null,
    savedAt: stored?.savedAt ?? null,
    answeredAt: query.dataUpdatedAt,
    isLoading: query.isFetching || (!query.isFetchedAfterMount && send !== null),
    hasLoadedOnce: query.isFetchedAfterMount || initial !== undefined,
    error: hasFailed ? ERROR_KEY : null,
    refresh,
  };
}

/** A workspace that goes back to settling keeps its figures on screen. */
function useKnownScope() {
  const current = useLastKnownScope();
  const [known, setKnown] = useState(current);
  if (current !== null && current !== known) setKnown(current);
  return { scope: current ?? known, isSettled: current !== null };
}
