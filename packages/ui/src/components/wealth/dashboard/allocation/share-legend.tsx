import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatCompactMoney, formatPercent } from '@orvelle/app-core/wealth/format.ts';
import type { AllocationRow, LiquidityRow } from '@orvelle/app-core/wealth/shape.ts';
import { useMoneyOptions } from '../../use-money-options.ts';

interface ShareLegendProps {
  rows: readonly (AllocationRow | LiquidityRow)[];
  baseCurrency: string;
  /** The decimals of a share. */
  places: number;
}

export function ShareLegend({ rows, baseCurrency, places }: ShareLegendProps) {
  const t = useTranslations();
  const options = useMoneyOptions();
  return (
    <ul className="figures">
      {rows.map(({ labelKey, colorVar, amount, pct }) => (
        <li key={labelKey} className="flex h-7 items-center gap-2">
          <span className="size-2 shrink-0 rounded-full" style={{ background: colorVar }} />
          <span className="flex-1 truncate" title={t(labelKey)}>
            {t(labelKey)}
          </span>
          <span className="font-medium whitespace-nowrap">
            {formatCompactMoney(amount, baseCurrency, options)}
          </span>
          <span className="min-w-12 text-right text-muted-foreground">
            {formatPercent(pct, { locale: options.locale, maximumFractionDigits: places })}
          </span>
        </li>
      ))}
    </ul>
  );
}
