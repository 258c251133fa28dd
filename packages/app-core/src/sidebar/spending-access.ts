import { bankNavAccess, normalizeAddress, spendingInBuild } from '@orvelle/config/bank-access.ts';
import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';
import type { BankConnection } from '@orvelle/wealth/wire/banks.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import type { ApiClient } from '../api/api-routes.ts';
import { isNotFound, readAnswer } from '../api/read-answer.ts';
import { queryKeys } from '../query/query-keys.ts';
import { useRead } from '../query/use-read.ts';

/** The part of the overview of banks that decides whether the navigation offers Spending. */
export interface BanksOffer {
  connections: Pick<BankConnection, 'status'>[];
  countries: unknown[];
  ownApp: { available: boolean; app?: object | null };
}

/** Null when the service offers the reader no bank connections. */
type BanksAnswer = BanksOffer | null;

export const spendingOfferedBy = (overview: BanksAnswer): boolean =>
  overview !== null &&
  (overview.ownApp.available ||
    Boolean(overview.ownApp.app) ||
    overview.connections.some(({ status }) => status !== 'DISCONNECTED') ||
    overview.countries.length > 0);

export const probeBanks = (api: ApiClient): Promise<BanksAnswer> =>
  readAnswer(api.wealth.banks.$get()).catch((error) => (isNotFound(error) ? null : Promise.reject(error)));

const accessKey = (address: string | null) => queryKeys.account.spendingAccess(queryKeys.scope(address));

const offers = createEmitter<boolean>();

/** For a screen that has read the overview itself. The navigation then follows without a read of its own. */
export function noteBanksOverview(overview: BanksAnswer) {
  offers.publish(spendingOfferedBy(overview));
}

/** Whether the navigation offers Spending. Until the service has answered, the build's configuration says. */
export function useSpendingNavAccess(email: string | undefined, probe: () => Promise<BanksAnswer>): boolean {
  const address = spendingInBuild() && email ? normalizeAddress(email) : null;
  const queryClient = useQueryClient();
  const { data } = useRead({
    key: accessKey(address),
    read: address === null ? null : async () => spendingOfferedBy(await probe()),
    staleTime: Infinity,
    gcTime: Infinity,
    retry: false,
  });

  useEffect(() => {
    if (address === null) return;
    return offers.subscribe((isOffered) => queryClient.setQueryData(accessKey(address), isOffered));
  }, [queryClient, address]);

  return data ?? bankNavAccess(email);
}
