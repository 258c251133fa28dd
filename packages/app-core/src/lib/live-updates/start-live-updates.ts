import type { QueryClient } from '@tanstack/react-query';
import type { ApiSeam } from '../../seams/seam-types.ts';
import { noteConnectionBack } from './connection-back.ts';
import {
  createLiveUpdates,
  type LiveTarget,
  type LiveTransport,
  type LiveUpdates,
} from './create-live-updates.ts';
import { LIVE_ORIGIN_HEADER, liveOriginId } from './live-origin.ts';
import { readVersionAnswer } from './live-versions.ts';
import { refreshLiveDomains } from './refresh-live-domains.ts';

/** Polls follow each other faster than this, so a longer pause is one in which the computer slept. */
const PAUSE_MS = 60_000;

function liveTargetQuery({ organizationId, projectId }: LiveTarget): string {
  const query = new URLSearchParams();
  if (organizationId !== null) query.set('organizationId', organizationId);
  if (projectId !== null) query.set('projectId', projectId);
  return query.size > 0 ? `?${query}` : '';
}

/**
 * Makes the reads on screen again that have failed. Versions only tell what was changed, so a screen whose
 * read failed during an outage would otherwise keep its error until it is left.
 */
const retryFailedReads = (queryClient: QueryClient) =>
  void queryClient.refetchQueries({ type: 'active', predicate: ({ state }) => state.status === 'error' });

/** Null where the host makes no requests. Where it can't stream, the client polls. */
export function startLiveUpdates(
  { fetch, stream }: Pick<ApiSeam, 'fetch' | 'stream'>,
  queryClient: QueryClient,
): LiveUpdates | null {
  if (!fetch) return null;
  let followed: LiveTarget | undefined;
  /**
   * How many first requests for this workspace are still to come: one for versions, and one for a stream
   * where the host has them. Only after these can there have been an outage.
   */
  let firstRequests = 0;
  /** When versions were last read, unless a stream was opened or a request has failed since. */
  let reachedAt = Number.NEGATIVE_INFINITY;

  /** Answers whether the connection may have broken since versions were last read. */
  function countRequest(target: LiveTarget) {
    if (target !== followed) firstRequests = stream ? 2 : 1;
    followed = target;
    firstRequests--;
    const mayHaveBroken = Date.now() - reachedAt > PAUSE_MS;
    reachedAt = Number.NEGATIVE_INFINITY;
    return mayHaveBroken;
  }

  const transport: LiveTransport = {
    async readVersions(target, signal) {
      const mayHaveBroken = countRequest(target);
      const response = await fetch(`/live/version${liveTargetQuery(target)}`, { signal });
      if (!response.ok) return null;
      reachedAt = Date.now();
      if (firstRequests < 0) {
        if (mayHaveBroken) noteConnectionBack();
        retryFailedReads(queryClient);
      }
      return readVersionAnswer(await response.json());
    },
    openStream:
      stream &&
      ((target, signal) => {
        countRequest(target);
        return stream(`/live/stream${liveTargetQuery(target)}`, {
          signal,
          headers: { accept: 'text/event-stream', [LIVE_ORIGIN_HEADER]: liveOriginId() },
        });
      }),
  };
  return createLiveUpdates({ transport, onDomains: (domains) => refreshLiveDomains(queryClient, domains) });
}
