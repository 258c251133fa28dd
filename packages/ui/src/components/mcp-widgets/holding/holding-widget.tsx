import { formatMoney, formatQuantity } from '@orvelle/app-core/wealth/format.ts';
import { feedPriceLine, feedPriceMessage } from '@orvelle/app-core/wealth/instruments.ts';
import { Layers } from 'lucide-react';
import { useAppPage } from '../use-follow-up.ts';
import { ValueChart } from '../value-chart.tsx';
import {
  Fact,
  Figure,
  Muted,
  OpenInApp,
  RuledRows,
  Section,
  SkeletonCard,
  StateBadge,
  WidgetCard,
  WidgetHeader,
} from '../widget-card.tsx';
import { WealthState } from '../widget-state.tsx';
import { dayText, dotted, kindLabel, useWording, type WidgetProps, type Wording } from '../wording.ts';
import { feedPrice, type HoldingReading, readHolding } from './read-holding.ts';

const ACTIVITY_ROWS = 4;

export function HoldingWidget(props: WidgetProps) {
  return (
    <WealthState {...props} loading={<SkeletonCard bars={['h-4 w-40', 'h-7 w-48', 'h-[180px]']} />}>
      {(data) => {
        const holding = readHolding(data);
        return holding && <HoldingCard {...props} holding={holding} />;
      }}
    </WealthState>
  );
}

function HoldingCard(props: WidgetProps & { holding: HoldingReading }) {
  const { view, t, holding } = props;
  const { name, archived, freshness, value, valueCurrency, baseValue, baseCurrency, history, activity } =
    holding;
  const wording = useWording(props);
  const { money } = wording;
  const url = useAppPage(view, 'holding', { holding_id: holding.id });

  return (
    <WidgetCard name={name}>
      <WidgetHeader
        icon={<Layers aria-hidden />}
        title={name}
        detail={dotted(holding.typeLabel, holding.account)}
      >
        {archived && <StateBadge>{t('wealth.holdings.filter.archived')}</StateBadge>}
        {!archived && freshness && (
          <StateBadge freshness={freshness}>{t(`wealth.freshness.${freshness}`)}</StateBadge>
        )}
      </WidgetHeader>
      <div>
        {value ? (
          <Figure text={formatMoney(value, valueCurrency, money)} locale={money.locale} />
        ) : (
          <Muted>{t('wealth.holding.value_needed')}</Muted>
        )}
        {baseValue && baseCurrency && baseCurrency !== valueCurrency && (
          <Muted>{formatMoney(baseValue, baseCurrency, money)}</Muted>
        )}
      </div>
      <Facts holding={holding} wording={wording} />
      {history.length > 1 && (
        <Section title={t('wealth.holding.history_title')}>
          <div className="-mt-3">
            <ValueChart
              points={history}
              currency={holding.historyCurrency}
              money={money}
              label={t('wealth.holding.history_title')}
              gradientId="holding-fill"
              isStepped={archived}
            />
          </div>
        </Section>
      )}
      {activity.length > 0 && (
        <Section title={t('wealth.holding.ledger_title')}>
          <RuledRows className="figures">
            {activity.slice(0, ACTIVITY_ROWS).map(({ id, kind, occurredOn, precision, amount, currency }) => (
              <li key={id} className="flex flex-wrap justify-between gap-x-3">
                <span>
                  {kindLabel(kind, t, holding.side)}
                  <span className="text-muted-foreground"> · {dayText(occurredOn, money, precision)}</span>
                </span>
                {amount && (
                  <span className="ml-auto font-medium">{formatMoney(amount, currency, money)}</span>
                )}
              </li>
            ))}
          </RuledRows>
        </Section>
      )}
      <OpenInApp view={view} url={url} label={t('holding.open')} className="self-start" />
    </WidgetCard>
  );
}

function Facts({ holding, wording: { t, money, units } }: { holding: HoldingReading; wording: Wording }) {
  const { quantity, unit, currency, lastValuedOn, dueOn, instrument } = holding;
  const price = feedPrice(holding);
  const line = feedPriceLine(holding);
  const feed = line && feedPriceMessage(line, 'fact');
  return (
    <dl className="grid grid-cols-2 gap-3 @min-[560px]:grid-cols-3">
      {quantity && unit !== 'CUR' && (
        <Fact label={t('wealth.holdings.column.quantity')}>
          {formatQuantity(quantity, unit, currency, units, money)}
        </Fact>
      )}
      {price && <Fact label={t('holding.price')}>{formatMoney(price, holding.valueCurrency, money)}</Fact>}
      <Fact label={t('wealth.holding.currency_row')}>{currency}</Fact>
      <Fact label={t('wealth.holdings.column.last_valued')}>
        {lastValuedOn ? dayText(lastValuedOn, money) : t('needs_update.never_valued')}
      </Fact>
      {dueOn && !holding.archived && <Fact label={t('holding.next_due')}>{dayText(dueOn, money)}</Fact>}
      {instrument !== null && (
        <Fact label={t('wealth.holding.price_row')}>
          {feed ? t(feed.key, { date: dayText(feed.on, money) }) : instrument}
        </Fact>
      )}
    </dl>
  );
}
