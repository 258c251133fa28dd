import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatMoney } from '@orvelle/app-core/wealth/format.ts';
import { defaultPeriod, periodQuery } from '@orvelle/app-core/wealth/spending/periods.ts';
import { config } from '@orvelle/config/app-config.ts';
import { spendingInBuild } from '@orvelle/config/bank-access.ts';
import { localToday } from '@orvelle/wealth/calendar.ts';
import type { SpendingOverview } from '@orvelle/wealth/wire/spending.ts';
import { SummaryAmount, SummaryLink, SummaryLinkSkeleton } from '../figures/summary-link.tsx';
import { useHoldsPlace } from '../reads/use-holds-place.ts';
import { useWealthRead } from '../reads/use-wealth-read.ts';
import { useMoneyOptions } from '../use-money-options.ts';

export function useMoneyOut() {
  const query = periodQuery(defaultPeriod(localToday()), []);
  return useWealthRead<SpendingOverview>({
    name: 'money-out',
    args: [query],
    read: spendingInBuild()
      ? (api, options) => readAnswer(api.wealth.spending.overview.$get({ query }, options))
      : null,
  });
}

/** This month's money out. Nothing depends on it, so a failure is not reported. */
export function SpendingDashboardCard() {
  const read = useMoneyOut();
  const overview = read.data?.hasData ? read.data : null;
  const holdsPlace = useHoldsPlace('money-out', read, overview !== null);

  if (overview) return <MoneyOut overview={overview} />;
  return holdsPlace && spendingInBuild() ? <SummaryLinkSkeleton /> : null;
}

function MoneyOut({ overview }: { overview: SpendingOverview }) {
  const t = useTranslations();
  const options = useMoneyOptions();
  const { baseCurrency, dataFrom, moneyOut, previousPeriod, previousMoneyOut } = overview;
  const reachesLastMonth = dataFrom && previousPeriod.to >= dataFrom;
  return (
    <SummaryLink
      href={config.routes.spending}
      door={t('wealth.spending.dashboard.open')}
      data-testid="spending-dashboard-card"
    >
      <span>{t('wealth.spending.dashboard.title')}</span>
      <SummaryAmount data-testid="spending-dashboard-money-out">
        {formatMoney(moneyOut, baseCurrency, options)}
      </SummaryAmount>
      <span data-testid="spending-dashboard-change">
        {reachesLastMonth
          ? t('wealth.spending.dashboard.last_month', {
              amount: formatMoney(previousMoneyOut, baseCurrency, options),
            })
          : t('wealth.spending.dashboard.no_last')}
      </span>
    </SummaryLink>
  );
}
