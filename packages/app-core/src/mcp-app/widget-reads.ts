import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import { toolRefreshDomain } from '@orvelle/ai/tool-refresh.ts';
import { type QueryClient, useQueryClient } from '@tanstack/react-query';
import { useLayoutEffect } from 'react';
import { useDataRefresh } from '../data-refresh/data-refresh.ts';
import { queryKeys } from '../query/query-keys.ts';
import { readAgain } from '../query/read-again.ts';

const ANY_SCOPE = queryKeys.scope();
const READS = queryKeys.ai.widgetReads(ANY_SCOPE);

/** Those of every workspace, since a call may name another. Cards that are drawn keep what they show. */
export const markWidgetReadsStale = (queryClient: QueryClient) =>
  readAgain(queryClient, {
    predicate: ({ queryKey }) => READS.every((word, at) => at < ANY_SCOPE.length || queryKey[at] === word),
  });

const finishedChanges = (messages: readonly ChatViewMessage[]) =>
  messages
    .flatMap(({ parts }) => parts)
    .filter((part) => part.kind === 'tool' && part.status !== 'running' && toolRefreshDomain(part.name))
    .length;

/** Keeps a new card from joining new figures to cached ones. Mount it once, on the shared chat controller. */
export function useWidgetReadsRefresh(messages: readonly ChatViewMessage[]) {
  const queryClient = useQueryClient();
  useDataRefresh('wealth', () => void markWidgetReadsStale(queryClient));

  // A turn's own signal comes at its end. This runs before the effects in which its widgets read.
  const changes = finishedChanges(messages);
  useLayoutEffect(() => {
    if (changes > 0) void markWidgetReadsStale(queryClient);
  }, [queryClient, changes]);
}
