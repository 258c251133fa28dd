import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { ALL_ACCOUNTS, accountFilterIds } from '@orvelle/app-core/wealth/spending/account-filter.ts';
import {
  latestDataPeriod,
  periodQuery,
  storedGranularity,
  switchGranularity,
} from '@orvelle/app-core/wealth/spending/periods.ts';
import { localToday } from '@orvelle/wealth/calendar.ts';
import {
  calendarUnit,
  customPeriod,
  periodFor,
  type SpendingGranularity,
  type SpendingPeriod,
  stepPeriod,
} from '@orvelle/wealth/spending-period.ts';
import type { SpendingAccount, SpendingOverview } from '@orvelle/wealth/wire/spending.ts';
import { useCallback, useState } from 'react';
import { useBankConnections } from '../banks/use-bank-connections.ts';
import { useWealthRead } from '../reads/use-wealth-read.ts';
import { useWealthStorage } from '../storage.ts';
import { useLastSettled, useWorkspace } from '../workspace.ts';
import { useStandingAnswer } from './use-standing-answer.ts';

export const GRANULARITY_KEY = 'wealth.spending.granularity';

const NO_ACCOUNTS: SpendingAccount[] = [];

/** The overview, with the period and the accounts that it is for. The bar may show the next ones already. */
export interface Figures {
  overview: SpendingOverview;
  period: SpendingPeriod;
  accountIds: string[];
}

export type SpendingReads = ReturnType<typeof useSpending>;

/** The period, the account filter and their figures. Period and filter outlive a change of workspace. */
export function useSpending() {
  const banks = useBankConnections();
  const today = localToday();
  const { period, hasMoved, move, ...controls } = usePeriod(today);
  const [accountFilter, setAccountFilter] = useState(ALL_ACCOUNTS);
  const workspace = useLastSettled(useWorkspace().key);
  // What is asked depends on the accounts in the last answer, so these are kept until the next one is there.
  const [listed, setListed] = useState({ workspace, accounts: NO_ACCOUNTS });
  const accounts = listed.workspace === workspace ? listed.accounts : NO_ACCOUNTS;
  const accountIds = accountFilterIds(accountFilter, accounts);
  const query = { ...periodQuery(period, accountIds), today };

  const read = useWealthRead<Figures>({
    name: 'spending',
    args: [query],
    holdsOver: true,
    read: banks.overview?.connections.length
      ? async (api, options) => ({
          overview: await readAnswer(api.wealth.spending.overview.$get({ query }, options)),
          period,
          accountIds,
        })
      : null,
  });

  const answer = read.data?.overview;
  // An answer from the cache may list accounts that are gone, and the question would change back and forth.
  const isFresh = read.hasLoadedOnce && !read.isLoading && !read.error && !read.isHeldOver;
  if (answer && answer.accounts !== accounts && (isFresh || accounts === NO_ACCOUNTS))
    setListed({ workspace, accounts: answer.accounts });
  if (answer && isFresh && !hasMoved) move((shown) => latestDataPeriod(shown, answer) ?? shown);

  return {
    banks,
    today,
    period,
    ...controls,
    accounts,
    accountFilter,
    setAccountFilter,
    accountIds,
    spendingHidden: read.isNotFound,
    overview: read,
    figures: useStandingAnswer(read),
  };
}

function usePeriod(today: string) {
  const storage = useWealthStorage();
  const [state, setState] = useState(() => ({
    period: periodFor(storedGranularity(storage.read(GRANULARITY_KEY)), today),
    hasMoved: false,
  }));
  const move = useCallback(
    (to: (shown: SpendingPeriod) => SpendingPeriod) =>
      setState(({ period }) => ({ period: to(period), hasMoved: true })),
    [],
  );

  return {
    ...state,
    move,
    step: (direction: 1 | -1) => move((shown) => stepPeriod(shown, direction)),
    setGranularity(granularity: SpendingGranularity) {
      if (granularity !== 'custom') storage.write(GRANULARITY_KEY, granularity);
      move((shown) => switchGranularity(shown, granularity, today));
    },
    setCustom: (from: string, to: string) => move(() => customPeriod(from, to)),
    jumpTo: useCallback((day: string) => move((shown) => periodFor(calendarUnit(shown), day)), [move]),
  };
}
