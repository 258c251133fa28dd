import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatList } from '@orvelle/app-core/wealth/format.ts';
import { type AmountsByKey, liquidityRows } from '@orvelle/app-core/wealth/shape.ts';
import { dec } from '@orvelle/wealth/decimal.ts';
import { ShareLegend } from './share-legend.tsx';
import { LeftOutNote, NothingToSplit, type SplitBook } from './split-notes.tsx';

/** From this share on, in per cent, the summary line names a bucket. */
const MAJOR_BUCKET_PCT = '20';

export function LiquidityBreakdown({ byLiquidity, ...book }: SplitBook & { byLiquidity: AmountsByKey }) {
  const t = useTranslations();
  const { locale } = useLocale();
  const rows = liquidityRows(byLiquidity);
  if (rows.length === 0) return <NothingToSplit title={t('wealth.dashboard.liquidity_empty')} {...book} />;

  const major = rows
    .filter(({ pct }) => dec(pct).gte(MAJOR_BUCKET_PCT))
    .map(({ labelKey }) => t(labelKey).toLocaleLowerCase(locale));
  return (
    <div className="mx-auto grid w-full max-w-xl grid-cols-1 gap-4">
      <div data-slot="liquidity-bar" className="flex h-3 gap-0.5 overflow-hidden rounded-full">
        {rows.map(({ bucket, pct, colorVar }) => (
          <span key={bucket} style={{ width: `${pct}%`, background: colorVar }} />
        ))}
      </div>
      <ShareLegend rows={rows} baseCurrency={book.baseCurrency} places={0} />
      <p className="text-muted-foreground">
        {major.length > 0
          ? t('wealth.dashboard.liquidity_summary', { buckets: formatList(major, locale) })
          : t('wealth.dashboard.liquidity_spread')}
      </p>
      <LeftOutNote {...book} />
    </div>
  );
}
