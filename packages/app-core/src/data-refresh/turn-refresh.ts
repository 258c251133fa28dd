import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import type { WorkspaceDataDomain } from '@orvelle/ai/data-domains.ts';
import { toolRefreshDomain } from '@orvelle/ai/tool-refresh.ts';
import { useEffect, useRef } from 'react';
import { isRunBusy, type RunStatus } from '../chat/run-status.ts';
import { useLatestRef } from '../hooks/use-latest-ref.ts';
import { publishDataRefresh } from './data-refresh.ts';

/** What the latest turn changed. A call that failed counts too: it may have landed in part. */
export function turnRefreshDomains(messages: readonly ChatViewMessage[]): WorkspaceDataDomain[] {
  const turn = messages.slice(messages.findLastIndex(({ role }) => role === 'user') + 1);
  const domains = turn
    .flatMap(({ parts }) => parts)
    .map((part) => (part.kind === 'tool' ? toolRefreshDomain(part.name) : null))
    .filter((domain) => domain !== null);
  return [...new Set(domains)];
}

/** Announces a turn's changes when its run settles. Mount it once, on the shared chat controller. */
export function useTurnRefresh(status: RunStatus, messages: readonly ChatViewMessage[]) {
  const latestMessages = useLatestRef(messages);
  const wasBusy = useRef(false);
  useEffect(() => {
    const isBusy = isRunBusy(status);
    if (wasBusy.current && !isBusy) publishDataRefresh(turnRefreshDomains(latestMessages.current));
    wasBusy.current = isBusy;
  }, [status, latestMessages]);
}
