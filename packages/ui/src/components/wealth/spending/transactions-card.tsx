import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { accountLabel } from '@orvelle/app-core/wealth/spending/account-filter.ts';
import {
  dayHeading,
  EMPTY_TRANSACTION_FILTERS,
  groupByDay,
} from '@orvelle/app-core/wealth/spending/transactions.ts';
import type { SpendingAccount, SpendingTransaction } from '@orvelle/wealth/wire/spending.ts';
import { X } from 'lucide-react';
import { memo, useRef } from 'react';
import { useLastValue } from '../../../hooks/use-last-value.ts';
import { Button } from '../../ui/button.tsx';
import { EmptyState } from '../../ui/empty-state.tsx';
import { SearchField } from '../../ui/search-field.tsx';
import { Skeleton } from '../../ui/skeleton.tsx';
import { TitledCard } from '../frame/titled-card.tsx';
import { ReadFailedLine } from '../reads/card-states.tsx';
import { FilterSelect } from './filter-select.tsx';
import { HeldOver } from './held-over.tsx';
import { TransactionRow } from './transaction-row.tsx';
import type { TransactionList } from './use-spending-transactions.ts';

const HEADING_REM = 1.5;
const ROW_REM = 4.0625;

type Named = { id: string; name: string };

interface TransactionsCardProps {
  list: TransactionList;
  today: string;
  merchants: readonly Named[];
  accounts: readonly SpendingAccount[];
  onOpen(row: SpendingTransaction): void;
}

const asOptions = (items: readonly Named[]) => items.map(({ id, name }) => ({ value: id, label: name }));
const asIds = (id: string | null) => (id === null ? [] : [id]);

export function TransactionsCard({ list, today, merchants, accounts, onOpen }: TransactionsCardProps) {
  const t = useTranslations();
  const searchBox = useRef<HTMLInputElement>(null);
  const { filters, setFilters, isFiltered, total, rows } = list;
  const [merchantId = null] = filters.merchantIds;
  const [accountId = null] = filters.accountIds;
  const chosen = merchants.find(({ id }) => id === merchantId);
  const chosenName = useLastValue(chosen?.name ?? null);
  // Another period may lack the chosen merchant, which still narrows the list, and so is still named.
  const isLacking = merchantId !== null && !chosen && chosenName !== null;
  const offered = isLacking ? [...merchants, { id: merchantId, name: chosenName }] : merchants;

  function clear() {
    setFilters(EMPTY_TRANSACTION_FILTERS);
    // The button disappears with the filters, and would take the focus along.
    searchBox.current?.focus();
  }

  return (
    <TitledCard
      data-testid="spending-transactions"
      className="gap-4"
      title={t('wealth.spending.transactions.title')}
      description={total === null ? undefined : t('wealth.spending.transactions.count', { count: total })}
      action={
        isFiltered && (
          <Button variant="ghost" size="sm" onClick={clear}>
            <X aria-hidden />
            {t('wealth.spending.transactions.clear')}
          </Button>
        )
      }
    >
      <div className="mb-6 flex flex-wrap gap-2">
        <div className="grow-100 basis-56">
          <SearchField
            ref={searchBox}
            label={t('wealth.spending.transactions.search')}
            data-testid="spending-search"
            value={filters.q}
            onChange={(q) => setFilters({ ...filters, q })}
          />
        </div>
        <div className="flex max-w-full grow flex-wrap gap-2 empty:hidden *:max-w-full *:grow">
          {(merchants.length > 0 || merchantId !== null) && (
            <FilterSelect
              label={t('wealth.spending.transactions.filter_merchant')}
              anyLabel={t('wealth.spending.transactions.any_merchant')}
              options={asOptions(offered)}
              value={merchantId}
              onChange={(id) => setFilters({ ...filters, merchantIds: asIds(id) })}
              testId="spending-filter-merchant"
            />
          )}
          {accounts.length > 1 && (
            <FilterSelect
              label={t('wealth.spending.transactions.filter_account')}
              anyLabel={t('wealth.spending.transactions.any_account')}
              options={accounts.map((account) => ({
                value: account.id,
                label: accountLabel(account, accounts),
              }))}
              value={accountId}
              onChange={(id) => setFilters({ ...filters, accountIds: asIds(id) })}
              testId="spending-filter-account"
              className="w-auto max-w-60 min-w-40"
            />
          )}
        </div>
      </div>
      <HeldOver isHeldOver={list.isHeldOver}>
        {rows.length > 0 ? <Days {...{ rows, today, accounts, onOpen }} /> : <NoRows list={list} />}
      </HeldOver>
      {list.hasMore && (
        <Button
          variant="outline"
          size="sm"
          className="mt-4 self-center"
          disabled={list.isLoading}
          loading={list.isLoadingMore}
          focusableWhenDisabled
          onClick={list.loadMore}
        >
          {t('wealth.spending.transactions.load_more')}
        </Button>
      )}
    </TitledCard>
  );
}

type DaysProps = Pick<TransactionsCardProps, 'today' | 'accounts' | 'onOpen'> & {
  rows: SpendingTransaction[];
};

/** Memoised, so that a key press in the search costs the same however many pages are shown. */
const Days = memo(function Days({ rows, today, accounts, onOpen }: DaysProps) {
  const t = useTranslations();
  const { locale } = useLocale();
  const words = {
    today: t('wealth.spending.transactions.today'),
    yesterday: t('wealth.spending.transactions.yesterday'),
  };
  return (
    <div data-testid="spending-transaction-list" className="-mx-4 -mb-7">
      {groupByDay(rows).map(({ day, rows: ofDay }) => {
        const heading = dayHeading(day, today, locale, words);
        return (
          <section
            key={day}
            aria-label={heading}
            data-testid={`spending-day-${day}`}
            // Days out of sight are not painted. The padding leaves room for a row's focus ring.
            className="px-4 pb-4 [content-visibility:auto]"
            style={{ containIntrinsicHeight: `auto ${HEADING_REM + ofDay.length * ROW_REM}rem` }}
          >
            <h3 className="figures border-b pb-2 text-xs text-muted-foreground">{heading}</h3>
            <ul className="divide-y">
              {ofDay.map((row) => (
                <TransactionRow key={row.id} {...{ row, accounts, onOpen }} />
              ))}
            </ul>
          </section>
        );
      })}
    </div>
  );
});

function NoRows({ list }: { list: TransactionList }) {
  const { isFiltered } = list;
  const t = useTranslations();
  if (list.isLoading && !list.failed) {
    return (
      <div aria-busy data-testid="spending-transactions-loading" className="flex flex-col gap-7">
        {[1, 2, 3, 4].map((line) => (
          <div key={line} className="flex justify-between gap-4">
            <div className="flex flex-col gap-2">
              <Skeleton className="h-3.5 w-44" />
              <Skeleton className="h-3.5 w-24" />
            </div>
            <Skeleton className="h-3.5 w-16" />
          </div>
        ))}
      </div>
    );
  }
  if (list.failed) {
    return (
      <ReadFailedLine
        retryLabel={t('wealth.spending.transactions.retry')}
        onRetry={list.reload}
        isRetrying={list.isLoading}
      >
        {t('wealth.spending.transactions.load_failed')}
      </ReadFailedLine>
    );
  }
  return (
    <EmptyState
      role="status"
      variant="bare"
      size="compact"
      title={t(
        isFiltered ? 'wealth.spending.transactions.no_match' : 'wealth.spending.states.no_spending_yet',
      )}
      description={!isFiltered && t('wealth.spending.transactions.empty')}
    />
  );
}
