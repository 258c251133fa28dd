import { bankNavAccess, normalizeAddress, spendingInBuild } from '@orvelle/config/bank-access.ts';
import type { BanksOverview } from '@orvelle/wealth/wire/banks.ts';
import { useEffect } from 'react';
import { createStore, useStore } from 'zustand';
import type { ApiClient } from '../api/api-routes.ts';

/** Null when bank connections are closed for the reader. */
type BanksAnswer = BanksOverview | null;

export const spendingOfferedBy = (overview: BanksAnswer): boolean =>
  overview !== null &&
  (overview.ownApp.available ||
    Boolean(overview.ownApp.app) ||
    overview.connections.some(({ status }) => status !== 'DISCONNECTED') ||
    overview.countries.length > 0);

export async function probeBanks(api: ApiClient): Promise<BanksAnswer> {
  const response = await api.wealth.banks.$get();
  if (response.status === 404) return null;
  if (!response.ok) throw new Error('wealth.banks.load_failed');
  return response.json();
}

/** By the viewer's address, so a sign-out need not empty it. */
const answers = createStore<ReadonlyMap<string, boolean>>(() => new Map());
const remember = (address: string, isOffered: boolean) =>
  answers.setState((known) => new Map(known).set(address, isOffered), true);

const listeners = new Set<(isOffered: boolean) => void>();

/** For a screen that has read the overview itself: the navigation follows without a read of its own. */
export function noteBanksOverview(overview: BanksAnswer) {
  const isOffered = spendingOfferedBy(overview);
  for (const listener of listeners) listener(isOffered);
}

/** The build's answer at once, then the service's. `probe` must keep its identity. */
export function useSpendingNavAccess(email: string | undefined, probe: () => Promise<BanksAnswer>): boolean {
  const address = spendingInBuild() && email ? normalizeAddress(email) : null;

  useEffect(() => {
    if (address === null) return;
    if (!answers.getState().has(address)) {
      probe()
        .then((overview) => remember(address, spendingOfferedBy(overview)))
        .catch(() => {}); // the build's answer stands, and the next mount asks again
    }
    const listener = (isOffered: boolean) => remember(address, isOffered);
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }, [address, probe]);

  const answer = useStore(answers, (known) => (address === null ? undefined : known.get(address)));
  return answer ?? bankNavAccess(email);
}
