import type { SpendingPeriod } from '@orvelle/wealth/spending-period.ts';
import type { SpendingTransaction } from '@orvelle/wealth/wire/spending.ts';
import { memo } from 'react';
import { AssistantHelp } from './assistant-help.tsx';
import { MoneyOutChart } from './money-out-chart.tsx';
import { BiggestPayments, TopMerchants } from './ranked-cards.tsx';
import { SpendingHero } from './spending-hero.tsx';
import { ROW_TWO } from './spending-layout.ts';
import type { Figures } from './use-spending.ts';

interface SpendingFiguresProps {
  figures: Figures;
  /** The period that was asked for. The figures may still be those of the one before. */
  period: SpendingPeriod;
  today: string;
  onJump(day: string): void;
  onMerchant(id: string): void;
  onPayment(row: SpendingTransaction): void;
}

/** Memoised, so that a key in the search below does not draw the chart again. */
export const SpendingFigures = memo(function SpendingFigures(props: SpendingFiguresProps) {
  const { overview } = props.figures;
  const currency = overview.baseCurrency;
  return (
    <>
      <SpendingHero {...props.figures} today={props.today} />
      <AssistantHelp />
      <MoneyOutChart
        series={overview.series}
        currency={currency}
        period={props.period}
        onJump={props.onJump}
      />
      <div className={ROW_TWO}>
        <TopMerchants rows={overview.topMerchants} currency={currency} onOpen={props.onMerchant} />
        <BiggestPayments
          rows={overview.biggestPayments}
          accounts={overview.accounts}
          onOpen={props.onPayment}
        />
      </div>
    </>
  );
});
