import { useEffect, useState, useSyncExternalStore } from 'react';
import { useLatestRef } from '../hooks/use-latest-ref.ts';
import type { BillingWindowFocus } from '../lib/browser-window-focus.ts';
import type { BillingStatus } from './billing-reads.ts';
import { getBillingRefreshSnapshot, refreshBilling, subscribeBilling } from './billing-refresh.ts';

export interface BillingSnapshot extends Omit<BillingStatus, 'entityId'> {
  entityId: string | null;
  /** True only until the first answer: the figures stay on screen while they are read again. */
  isLoading: boolean;
}

export interface BillingSource {
  /** Null when the session has ended. */
  fetchStatus(): Promise<BillingStatus | null>;
  onUnauthorized(): void;
  userId: string | null;
  organizationId: string | null;
  isSessionPending: boolean;
  windowFocus?: BillingWindowFocus;
}

const NO_STATUS = {
  entityId: null,
  credits: null,
  planCredits: null,
  planExpiresAt: null,
  fundedBy: null,
  isActive: false,
  hasCredits: false,
};

interface Held {
  entity: string;
  status: BillingStatus | null;
  hasRead: boolean;
}

export function useBilling(source: BillingSource): BillingSnapshot {
  const { userId, organizationId, isSessionPending, windowFocus } = source;
  const latest = useLatestRef(source);
  const refreshCount = useSyncExternalStore(subscribeBilling, getBillingRefreshSnapshot);

  const entity = `${userId ?? ''}\0${organizationId ?? ''}`;
  const unread: Held = { entity, status: null, hasRead: false };
  const [stored, setHeld] = useState(unread);
  // Reset during render, so that no frame shows one workspace beside the balance of another.
  const held = stored.entity === entity ? stored : unread;
  if (held !== stored) setHeld(held);

  useEffect(() => {
    if (!userId) return;
    let isLatest = true;
    latest.current.fetchStatus().then(
      (status) => {
        if (isLatest) setHeld({ entity, status, hasRead: true });
        if (!status) latest.current.onUnauthorized();
      },
      // After a read that failed, the last known balance stays.
      () => isLatest && setHeld((last) => ({ ...last, hasRead: true })),
    );
    return () => {
      isLatest = false;
    };
  }, [userId, entity, refreshCount, latest]);

  useEffect(() => windowFocus?.subscribe(refreshBilling), [windowFocus]);

  return { ...(held.status ?? NO_STATUS), isLoading: isSessionPending || (userId !== null && !held.hasRead) };
}
