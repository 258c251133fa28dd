import {
  formatDated,
  formatMoney,
  formatQuantity,
  type MoneyFormatOptions,
  type UnitLabels,
} from '@orvelle/app-core/wealth/format.ts';
import { activityLabelKey } from '@orvelle/app-core/wealth/presentation.ts';
import type { RecentItem } from '@orvelle/wealth/wire/dashboard.ts';
import type { ReactNode } from 'react';
import { HoldingLink } from '../frame/holding-link.tsx';
import { useTranslations } from '../i18n.ts';

import { useMoneyOptions } from '../use-money-options.ts';
import { ActivityIcon } from './activity-icon.tsx';

interface RecentRowProps {
  row: RecentItem;
  baseCurrency: string;
  unitLabels: UnitLabels;
  /** A control that ends the row. */
  trailing?: ReactNode;
}

/** Null for a row that moved nothing, such as an archiving: that is no unknown amount. */
function figureOf({ row, baseCurrency, unitLabels }: RecentRowProps, options: MoneyFormatOptions) {
  const { amount, quantityDelta, unit, kind } = row;
  if (amount?.base != null) return formatMoney(amount.base, amount.baseCurrency, options);
  if (amount) return formatMoney(amount.native, amount.currency, options);
  if (quantityDelta === null || unit === null) return null;
  return formatQuantity(quantityDelta, unit, baseCurrency, unitLabels, {
    ...options,
    signed: kind !== 'VALUATION',
  });
}

/** On a narrow page the day follows the kind; on a wide one it has a column of its own. */
export function RecentRow(props: RecentRowProps) {
  const { row, trailing } = props;
  const t = useTranslations();
  const options = useMoneyOptions();
  const day = formatDated(row.occurredOn, row.precision, {
    locale: options.locale,
    unknownLabel: options.dash,
  });

  return (
    <div data-slot="recent-row" className="figures flex items-center gap-x-4">
      <ActivityIcon kind={row.kind} />
      <div className="min-w-0 flex-1">
        <HoldingName row={row} unknownLabel={options.dash} />
        <p className="text-muted-foreground">
          {t(activityLabelKey(row.kind, row.side))}
          <span className="@min-[45rem]/main:hidden"> · {day}</span>
        </p>
      </div>
      <div className="flex max-w-1/2 flex-col items-end self-start @min-[45rem]/main:contents">
        <span className="text-right font-medium wrap-anywhere">{figureOf(props, options)}</span>
        <span className="hidden w-24 shrink-0 text-right text-muted-foreground @min-[45rem]/main:block">
          {day}
        </span>
        {trailing}
      </div>
    </div>
  );
}

function HoldingName({
  row: { holdingId, holdingName },
  unknownLabel,
}: {
  row: RecentItem;
  unknownLabel: string;
}) {
  if (holdingId === null || holdingName === null)
    return <p className="truncate font-medium">{holdingName ?? unknownLabel}</p>;
  return <HoldingLink holdingId={holdingId} name={holdingName} />;
}
