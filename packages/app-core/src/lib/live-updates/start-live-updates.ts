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
  let wasCutOff = false;

  const transport: LiveTransport = {
    async readVersions(target, signal) {
      try {
        const response = await fetch(`/live/version${liveTargetQuery(target)}`, { signal });
        if (response.status > 501) wasCutOff = true; // a gateway speaks for a service that is gone
        if (!response.ok) return null;
        if (wasCutOff) retryFailedReads(queryClient);
        wasCutOff = false;
        return readVersionAnswer(await response.json());
      } catch (error) {
        if (!signal.aborted) wasCutOff = true;
        throw error;
      }
    },
    openStream:
      stream &&
      ((target, signal) => {
        wasCutOff = true; // whatever ended the last stream may have failed reads as well
        return stream(`/live/stream${liveTargetQuery(target)}`, {
          signal,
          headers: { accept: 'text/event-stream', [LIVE_ORIGIN_HEADER]: liveOriginId() },
        });
      }),
  };
  return createLiveUpdates({ transport, onDomains: (domains) => refreshLiveDomains(queryClient, domains) });
}
