import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatCompactMoney } from '@orvelle/app-core/wealth/format.ts';
import { type AmountsByKey, allocationRows } from '@orvelle/app-core/wealth/shape.ts';
import { sumDecimals } from '@orvelle/wealth/decimal.ts';
import { type ReactNode, useMemo } from 'react';
import { useMoneyOptions } from '../../use-money-options.ts';
import { AllocationRing } from './allocation-ring.tsx';
import { ShareLegend } from './share-legend.tsx';
import { LeftOutNote, NothingToSplit, type SplitBook } from './split-notes.tsx';

interface TypeBreakdownProps extends SplitBook {
  bySuperclass: AmountsByKey;
  /** Stands under the legend. */
  children?: ReactNode;
}

export function TypeBreakdown({ bySuperclass, children, ...book }: TypeBreakdownProps) {
  const t = useTranslations();
  const options = useMoneyOptions();
  const rows = useMemo(() => allocationRows(bySuperclass), [bySuperclass]);
  if (rows.length === 0) return <NothingToSplit title={t('wealth.dashboard.allocation_empty')} {...book} />;

  const total = sumDecimals(rows.map(({ amount }) => amount));
  return (
    <div className="flex flex-col items-center justify-center gap-6 @min-[26rem]:flex-row @min-[40rem]:justify-between">
      <AllocationRing
        rows={rows}
        centreValue={formatCompactMoney(total, book.baseCurrency, options)}
        centreLabel={t('wealth.dashboard.allocation_total')}
      />
      <div className="grid w-full max-w-96 min-w-0 grid-cols-1 gap-4">
        <ShareLegend rows={rows} baseCurrency={book.baseCurrency} places={1} />
        {children}
        <LeftOutNote {...book} />
      </div>
    </div>
  );
}
