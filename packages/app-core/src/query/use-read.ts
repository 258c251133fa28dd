import {
  hashKey,
  type QueryKey,
  type UseQueryOptions,
  useQuery,
  useQueryClient,
} from '@tanstack/react-query';
import { useCallback, useMemo, useState } from 'react';
import type { CallOptions } from '../api/route-tree.ts';
import { useLatestRef } from '../hooks/use-latest-ref.ts';
import { readAgain } from './read-again.ts';

export interface ReadOptions<Answer> extends Pick<UseQueryOptions<Answer>, 'staleTime' | 'gcTime' | 'retry'> {
  /** What is read, and for whom. Nothing read under one key is ever shown under another. */
  key: QueryKey;
  /** All else that the answer depends on: a range, a period, a page. */
  args?: readonly unknown[];
  /** Rejects when it fails. Null while the question cannot be put. */
  read: ((options: CallOptions) => Promise<Answer>) | null;
  /** The answer for the last `args` stays until the new ones have theirs. */
  holdsOver?: boolean;
}

export interface Read<Answer> {
  /** A failed read never empties it. */
  data: Answer | null;
  /** From a failed read until one succeeds. Beside `data` it means that this may be out of date: say so. */
  error: Error | null;
  /** `data` answers other `args` than those asked for. */
  isHeldOver: boolean;
  /** `data` is null because what the cache holds is known to be outdated, and is being read again. */
  isOutdated: boolean;
  isLoading: boolean;
  /** A read under this key has settled since the screen opened. Until then `data` is what was known before. */
  hasLoadedOnce: boolean;
  /** Changes with every answer, also with one that says the same as the last. */
  answeredAt: number;
  /** For "Try again". Overtakes a read on its way, and answers whether the new one succeeded. */
  refresh(): Promise<boolean>;
  /** For a read that builds on this one: joins the read on its way, or makes one. */
  newest(): Promise<Answer>;
}

/** One cached read, which knows what it was asked and whether its answer still holds. */
export function useRead<Answer>(options: ReadOptions<Answer>): Read<Answer> {
  const { key, args = [], read, holdsOver = false, ...caching } = options;
  const queryClient = useQueryClient();
  const queryKey = [...key, ...args];
  const question = hashKey(queryKey);
  const asked = {
    ...caching,
    queryKey,
    queryFn: ({ signal }: CallOptions) => read?.({ signal }) ?? Promise.reject(new Error('Nothing to ask')),
  };
  const query = useQuery({ ...asked, enabled: read !== null });

  // Judged when the question is put: what is on screen already stays there while it is read again.
  const wasOutdated = useMemo(
    () => queryClient.getQueryState(queryKey)?.isInvalidated === true,
    [queryClient, question],
  );
  const isOutdated = wasOutdated && !query.isFetchedAfterMount;
  const answer = isOutdated ? undefined : query.data;
  const subject = hashKey(key);
  const lastAnswer = useLastFor(subject, holdsOver ? answer : undefined);
  const hasLoadedOnce = useLastFor(subject, query.isFetchedAfterMount || undefined) ?? false;
  // Without data the cache forgets a failure as soon as the next read starts.
  const lastError = useLastFor(question, query.error ?? undefined);

  const latestKey = useLatestRef(queryKey);
  return {
    data: answer ?? lastAnswer ?? null,
    error: (query.isFetchedAfterMount && !query.isSuccess && lastError) || null,
    isHeldOver: answer === undefined && lastAnswer !== undefined,
    isOutdated,
    isLoading: query.isFetching,
    hasLoadedOnce,
    answeredAt: query.dataUpdatedAt,
    refresh: useCallback(
      () => readAgain(queryClient, { queryKey: latestKey.current, exact: true }),
      [queryClient, latestKey],
    ),
    newest: () => queryClient.fetchQuery({ ...asked, staleTime: 0 }),
  };
}

/** The last value that there was for this subject. */
function useLastFor<Value>(subject: string, value: Value | undefined): Value | undefined {
  const [last, setLast] = useState({ subject, value });
  const current = value ?? (last.subject === subject ? last.value : undefined);
  if (current !== last.value || (current !== undefined && subject !== last.subject)) {
    setLast({ subject, value: current });
  }
  return current;
}
