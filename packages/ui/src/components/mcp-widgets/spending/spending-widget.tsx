import { formatChange, formatMoney } from '@orvelle/app-core/wealth/format.ts';
import { dec } from '@orvelle/wealth/decimal.ts';
import { Store, Tags, WalletCards } from 'lucide-react';
import { Skeleton } from '../../ui/skeleton.tsx';
import { useAppPage, useFollowUp, valueIn } from '../use-follow-up.ts';
import {
  ChangeText,
  EmptyHint,
  Fact,
  Figure,
  Muted,
  OpenInApp,
  Section,
  SkeletonCard,
  Totals,
  WidgetCard,
  WidgetHeader,
} from '../widget-card.tsx';
import { WealthState } from '../widget-state.tsx';
import { formatDate, moneyOptions, type WidgetProps } from '../wording.ts';
import {
  groupsBelongingTo,
  previousKey,
  readSpending,
  type SpendingTotals,
  sameSpending,
} from './read-spending.ts';

const LIST_SIZE = 5;
const MIN_BAR_PERCENT = 2;

const LISTS = {
  category: { icon: Tags, title: 'spending.by_category', empty: 'wealth.spending.states.no_spending_yet' },
  merchant: {
    icon: Store,
    title: 'wealth.spending.merchants.title',
    empty: 'wealth.spending.merchants.empty',
  },
} as const;

type SpendingProps = WidgetProps & { totals: SpendingTotals };

export function SpendingWidget(props: WidgetProps) {
  return (
    <WealthState
      {...props}
      loading={<SkeletonCard bars={['h-4 w-24', 'h-7 w-40', 'h-4', 'h-4', 'h-4', 'h-4']} />}
    >
      {(data) => {
        const totals = readSpending(data);
        return totals && <SpendingCard {...props} totals={totals} />;
      }}
    </WealthState>
  );
}

function SpendingCard(props: SpendingProps) {
  const { view, t, totals } = props;
  const { from, to, dataFrom } = totals;
  const url = useAppPage(view, 'spending');
  const period =
    from &&
    to &&
    t('spending.period', { from: formatDate(from, view.locale), to: formatDate(to, view.locale) });
  const history = dataFrom
    ? t('wealth.spending.states.little_history', { date: formatDate(dataFrom, view.locale) })
    : '';
  return (
    <WidgetCard name={t('wealth.spending.title')}>
      <WidgetHeader icon={<WalletCards aria-hidden />} title={t('wealth.spending.title')} detail={period} />
      {totals.hasData && totals.isOffRecord && (
        <EmptyHint title={t('wealth.spending.transactions.empty')}>{history}</EmptyHint>
      )}
      {totals.hasData && !totals.isOffRecord && (
        <>
          <MoneyOut {...props} />
          <div className="grid grid-cols-1 gap-x-8 gap-y-4 @min-[560px]:grid-cols-2">
            <GroupList {...props} groupBy="category" />
            <GroupList {...props} groupBy="merchant" />
          </div>
          {from && dataFrom && from < dataFrom && <Muted>{history}</Muted>}
        </>
      )}
      {!totals.hasData && (
        <EmptyHint title={t('wealth.spending.states.connect_title')}>
          {t('wealth.spending.states.connect_body')}
        </EmptyHint>
      )}
      <OpenInApp view={view} url={url} label={t('spending.open')} className="self-start" />
    </WidgetCard>
  );
}

function MoneyOut({ view, t, totals }: SpendingProps) {
  const { spent, previousSpent, baseCurrency: currency } = totals;
  const money = moneyOptions(t, view.locale);
  const amount = (value: string | null) => formatMoney(value, currency, money);
  const change =
    spent && previousSpent && !dec(previousSpent).isZero()
      ? formatChange({ start: previousSpent, delta: dec(spent).minus(previousSpent), currency }, money)
      : null;
  return (
    <Totals
      facts={
        <>
          <Fact label={t('wealth.spending.hero.money_in')}>{amount(totals.income)}</Fact>
          <Fact label={t('wealth.spending.hero.net')}>{amount(totals.saved)}</Fact>
        </>
      }
    >
      <p className="text-xs text-muted-foreground">{t('wealth.spending.hero.money_out')}</p>
      <Figure text={amount(spent)} locale={money.locale} />
      {change ? (
        <ChangeText
          change={change}
          colored={false}
          label={t(`wealth.spending.hero.previous_total_${previousKey(totals)}`, {
            amount: amount(previousSpent),
          })}
        />
      ) : (
        <Muted>{t('wealth.spending.hero.no_previous')}</Muted>
      )}
    </Totals>
  );
}

/**
 * A call groups only by categories or by merchants, so each list reads its own groups
 * unless the call has them.
 */
function GroupList({ view, t, totals, groupBy }: SpendingProps & { groupBy: keyof typeof LISTS }) {
  const { icon, title, empty } = LISTS[groupBy];
  const list = useFollowUp(
    view,
    'wealth_spending',
    { ...sameSpending(view.input, totals), group_by: groupBy, limit: LIST_SIZE },
    (data) => groupsBelongingTo(totals, data),
    totals.groupBy === groupBy ? totals.groups : null,
  );
  const groups = (valueIn(list) ?? [])
    .filter(({ spent }) => dec(spent).gt(0))
    .sort((a, b) => dec(b.spent).comparedTo(a.spent))
    .slice(0, LIST_SIZE);
  const widthOf = (spent: string) =>
    Math.max(MIN_BAR_PERCENT, (Number(spent) / Number(groups[0]?.spent)) * 100);

  return (
    <Section title={t(title)} icon={icon}>
      {list.status === 'loading' && <Skeleton className="h-49" />}
      {list.status === 'failed' && <Muted>{t('spending.list_failed')}</Muted>}
      {list.status === 'ready' && groups.length === 0 && <Muted>{t(empty)}</Muted>}
      {groups.length > 0 && (
        <ul className="flex flex-col gap-2.5">
          {groups.map(({ key, label, spent }) => (
            <li key={key}>
              <p className="flex justify-between gap-3">
                <span title={label} className="truncate">
                  {label}
                </span>
                <span className="figures font-medium whitespace-nowrap">
                  {formatMoney(spent, totals.baseCurrency, moneyOptions(t, view.locale))}
                </span>
              </p>
              <div aria-hidden className="mt-1.5 h-1.5 rounded-full bg-muted">
                <div className="h-full rounded-full bg-chart-1" style={{ width: `${widthOf(spent)}%` }} />
              </div>
            </li>
          ))}
        </ul>
      )}
    </Section>
  );
}
