import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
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
import { cx } from '../../../lib/cx.ts';
import { HoldingLink } from '../frame/holding-link.tsx';

import { useMoneyOptions } from '../use-money-options.ts';
import { ActivityIcon } from './activity-icon.tsx';

/** On a narrow page the day follows the kind; on a wide one it has a column of its own. */
const ROW_GRID = [
  "figures grid grid-cols-[auto_minmax(3rem,1fr)_auto_auto] items-center [grid-template-areas:'icon_name_figure_figure''icon_kind_kind_control']",
  '@min-[45rem]/main:grid-cols-[auto_minmax(3rem,1fr)_auto_7rem_auto]',
  "@min-[45rem]/main:[grid-template-areas:'icon_name_figure_day_control''icon_kind_figure_day_control']",
];

interface RecentRowProps {
  row: RecentItem;
  baseCurrency: string;
  unitLabels: UnitLabels;
  /** A control that ends the row. */
  trailing?: ReactNode;
}

/** Null for a row that moved nothing, such as an archiving. A dash would say that its amount is unknown. */
function figureOf({ row, baseCurrency, unitLabels }: RecentRowProps, options: MoneyFormatOptions) {
  const { amount, quantityDelta, unit, kind } = row;
  if (amount?.base != null) return formatMoney(amount.base, amount.baseCurrency, options);
  if (amount) return formatMoney(amount.native, amount.currency, options);
  if (quantityDelta == null || unit == null) return null;
  return formatQuantity(quantityDelta, unit, baseCurrency, unitLabels, {
    ...options,
    signed: kind !== 'VALUATION',
  });
}

/** The ids of what names a row, for the control that ends it. */
export const recentRowNameIds = ({ id }: RecentItem) => `${id}-name ${id}-kind`;

export function RecentRow(props: RecentRowProps) {
  const { row, trailing } = props;
  const t = useTranslations();
  const options = useMoneyOptions();
  const day = formatDated(row.occurredOn, row.precision, {
    locale: options.locale,
    unknownLabel: options.dash,
  });

  return (
    <div data-slot="recent-row" className={cx(ROW_GRID)}>
      <ActivityIcon kind={row.kind} className="mr-4 [grid-area:icon] @max-2xs/main:hidden" />
      <div id={`${row.id}-name`} className="[grid-area:name]">
        <HoldingName row={row} unknownLabel={options.dash} />
      </div>
      <p id={`${row.id}-kind`} className="text-muted-foreground [grid-area:kind]">
        {t(activityLabelKey(row.kind, row.side))}
        <span className="@min-[45rem]/main:hidden"> · {day}</span>
      </p>
      <p className="pl-4 text-right font-medium wrap-anywhere [grid-area:figure] @max-2xs/main:text-xs">
        {figureOf(props, options)}
      </p>
      <p className="hidden text-right text-muted-foreground [grid-area:day] @min-[45rem]/main:block">{day}</p>
      {trailing && <div className="[grid-area:control]">{trailing}</div>}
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
  if (holdingId == null || holdingName == null)
    return <p className="truncate font-medium">{holdingName ?? unknownLabel}</p>;
  return <HoldingLink holdingId={holdingId} name={holdingName} />;
}
