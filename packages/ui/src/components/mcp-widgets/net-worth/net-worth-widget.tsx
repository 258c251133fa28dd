import { formatMoney } from '@orvelle/app-core/wealth/format.ts';
import { Scale } from 'lucide-react';
import { Skeleton } from '../../ui/skeleton.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '../../ui/tooltip.tsx';
import { sameWorkspace } from '../readers.ts';
import { useFollowUp, valueIn } from '../use-follow-up.ts';
import {
  ChangeText,
  EmptyHint,
  Fact,
  Figure,
  Muted,
  SkeletonCard,
  Totals,
  WidgetCard,
  WidgetHeader,
} from '../widget-card.tsx';
import { WealthState } from '../widget-state.tsx';
import { formatDate, useWording, type WidgetProps, type Wording } from '../wording.ts';
import { Allocation } from './allocation.tsx';
import { HistorySection } from './history-section.tsx';
import {
  type NetWorthTotals,
  type NetWorthWindow,
  periodChange,
  readHistory,
  readPortfolio,
} from './read-net-worth.ts';
import { type PeriodHistory, usePeriodHistory } from './use-period-history.ts';

/**
 * Shows what somebody is worth today, and how that came about. These are the answers of two tools,
 * `wealth_portfolio` and `wealth_history`. The card is drawn for a call of either, and calls the other itself.
 */
export function NetWorthWidget(props: WidgetProps) {
  return (
    <WealthState {...props} loading={<SkeletonCard bars={['h-4 w-24', 'h-7 w-48', 'h-[180px]']} />}>
      {(data) => {
        const portfolio = readPortfolio(data);
        const window = portfolio ? null : readHistory(data);
        if (!portfolio && !window) return null;
        // An outside assistant may hand over the arguments of the call after its answer. Until then the card
        // has read its other half without knowing of another workspace. With a new key it reads that again.
        const { workspace } = sameWorkspace(props.view.input);
        return <NetWorthCard key={workspace} {...props} portfolio={portfolio} window={window} />;
      }}
    </WealthState>
  );
}

function NetWorthCard(
  props: WidgetProps & { portfolio: NetWorthTotals | null; window: NetWorthWindow | null },
) {
  const { view, t } = props;
  const wording = useWording(props);
  const half = useFollowUp(
    view,
    'wealth_portfolio',
    sameWorkspace(view.input),
    readPortfolio,
    props.portfolio,
  );
  const history = usePeriodHistory(view, props.window);
  const totals = valueIn(half);
  const opensToday = totals?.growth.ALL !== undefined && totals.growth.ALL.fromDate === totals.asOf;

  return (
    <WidgetCard name={t('wealth.dashboard.net_worth')}>
      <WidgetHeader icon={<Scale aria-hidden />} title={t('wealth.dashboard.net_worth')} />
      {totals?.holdings === 0 ? (
        <EmptyHint title={t('wealth.dashboard.empty_hero')}>{t('net_worth.empty_hint')}</EmptyHint>
      ) : (
        <>
          {half.status === 'loading' && <Skeleton className="h-18 w-48 max-w-full" />}
          {half.status === 'failed' && <Muted>{t('net_worth.totals_failed')}</Muted>}
          {totals && <TotalsBlock totals={totals} history={history} wording={wording} />}
          {!opensToday && <HistorySection history={history} wording={wording} />}
          {totals && <Allocation totals={totals} wording={wording} />}
        </>
      )}
    </WidgetCard>
  );
}

function TotalsBlock(props: { totals: NetWorthTotals; history: PeriodHistory; wording: Wording }) {
  const { totals, history, wording } = props;
  const { t, money } = wording;
  const { baseCurrency: currency, asOf, changeSuspended, awaitingCurrencies } = totals;
  const stated = changeSuspended ? null : periodChange(history.period, totals, history.drawn, money);
  return (
    <>
      <Totals
        facts={
          <>
            <Fact label={t('wealth.holdings.stats.assets')}>
              {formatMoney(totals.totalAssets, currency, money)}
            </Fact>
            <Fact label={t('wealth.holdings.stats.owed')}>
              {formatMoney(totals.totalLiabilities, currency, money)}
            </Fact>
          </>
        }
      >
        <Figure text={formatMoney(totals.netWorth, currency, money)} locale={money.locale} />
        {asOf && (
          <Muted>{t('wealth.dashboard.as_of', { date: formatDate(asOf, money.locale), currency })}</Muted>
        )}
        {changeSuspended && <Muted>{t('wealth.dashboard.change_suspended')}</Muted>}
        {stated && (
          <Tooltip>
            <TooltipTrigger delay={0} closeOnClick={false} className="rounded-sm">
              <ChangeText
                change={stated.change}
                label={t('net_worth.since', { date: formatDate(stated.fromDate, money.locale) })}
              />
            </TooltipTrigger>
            <TooltipContent>{t('wealth.dashboard.change_tooltip')}</TooltipContent>
          </Tooltip>
        )}
      </Totals>
      {awaitingCurrencies.length > 0 && (
        <p className="text-warning">
          {t('wealth.common.awaiting_rate', { currency: awaitingCurrencies.join(', ') })}
        </p>
      )}
    </>
  );
}
