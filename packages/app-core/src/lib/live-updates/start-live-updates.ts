import type { QueryClient } from '@tanstack/react-query';
import type { ApiSeam } from '../../seams/seam-types.ts';
import {
  createLiveUpdates,
  type LiveTarget,
  type LiveTransport,
  type LiveUpdates,
} from './create-live-updates.ts';
import { LIVE_ORIGIN_HEADER, liveOriginId } from './live-origin.ts';
import { readVersionAnswer } from './live-versions.ts';
import { refreshLiveDomains } from './refresh-live-domains.ts';

function liveTargetQuery({ organizationId, projectId }: LiveTarget): string {
  const query = new URLSearchParams();
  if (organizationId !== null) query.set('organizationId', organizationId);
  if (projectId !== null) query.set('projectId', projectId);
  return query.size > 0 ? `?${query}` : '';
}

/** Versions tell only what has changed. Without this, a screen that failed meanwhile stays so until it is left. */
const retryFailedReads = (queryClient: QueryClient) =>
  void queryClient.refetchQueries({ type: 'active', predicate: ({ state }) => state.status === 'error' });

/** Null on a host that makes no requests. One that can't stream gets a client that polls. */
export function startLiveUpdates(
  { fetch, stream }: Pick<ApiSeam, 'fetch' | 'stream'>,
  queryClient: QueryClient,
): LiveUpdates | null {
  if (!fetch) return null;
  /** Until these are made there was no outage to miss: one for a stream, where the host has them, and one for versions. */
  let firstRequests = stream ? 2 : 1;

  const transport: LiveTransport = {
    async readVersions(target, signal) {
      firstRequests--;
      const response = await fetch(`/live/version${liveTargetQuery(target)}`, { signal });
      if (!response.ok) return null;
      if (firstRequests < 0) retryFailedReads(queryClient);
      return readVersionAnswer(await response.json());
    },
    openStream:
      stream &&
      ((target, signal) => {
        firstRequests--;
        return stream(`/live/stream${liveTargetQuery(target)}`, {
          signal,
          headers: { accept: 'text/event-stream', [LIVE_ORIGIN_HEADER]: liveOriginId() },
        });
      }),
  };
  return createLiveUpdates({ transport, onDomains: (domains) => refreshLiveDomains(queryClient, domains) });
}
