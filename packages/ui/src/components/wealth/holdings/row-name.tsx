import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatPercent } from '@orvelle/app-core/wealth/format.ts';
import { feedPriceLine } from '@orvelle/app-core/wealth/instruments.ts';
import { quantityText, showsQuantity } from '@orvelle/app-core/wealth/quantity-wording.ts';
import type { DecimalString } from '@orvelle/wealth/decimal.ts';
import type { Side } from '@orvelle/wealth/vocab/record.ts';
import type { ExpectedReturn } from '@orvelle/wealth/wire/holdings.ts';
import type { ReactNode } from 'react';
import { PriceText } from '../freshness/freshness-dot.tsx';
import { MetaSeparator } from '../freshness/meta-separator.tsx';
import { DeferredInlineEditor } from '../inline-edit/inline-editor.tsx';
import { holdingHref, Link } from '../navigation.tsx';
import type { HoldingRowProps } from './row-props.ts';

/** The link to a holding, and under it one muted line on what it is. */
export function RowName(props: HoldingRowProps) {
  const { row, settings, windowed } = props;
  const t = useTranslations();
  const priceLine = feedPriceLine(row);

  return (
    <>
      <div className="flex items-baseline gap-2">
        <Link
          href={holdingHref(row.id)}
          className={`rounded-sm font-medium wrap-anywhere hover:underline ${windowed ? 'line-clamp-2' : ''}`}
        >
          {row.name}
        </Link>
        {row.sold && (
          <span className="shrink-0 text-xs text-muted-foreground">{t('wealth.holdings.sold_mark')}</span>
        )}
      </div>
      <p
        className={`figures -ml-1 overflow-x-clip pl-1 text-muted-foreground ${windowed ? 'text-ellipsis whitespace-nowrap' : 'wrap-anywhere'}`}
      >
        {row.type.label}
        {row.account && (
          <>
            <MetaSeparator />
            {row.account.name}
          </>
        )}
        {showsQuantity(row.unit, row.quantity) && <Quantity row={row} quantity={row.quantity} />}
        {row.expectedReturn && <Rate rate={row.expectedReturn} side={row.type.side} />}
        {priceLine && (
          <Detail>
            <PriceText line={priceLine} form="line" today={settings.today} />
          </Detail>
        )}
      </p>
    </>
  );
}

/**
 * One part of the line under a name. It moves to the next line whole. Its dot hangs in the gap before it, and
 * is cut off where the part starts a line.
 */
function Detail({ children }: { children: ReactNode }) {
  return (
    <>
      <span className="[word-spacing:0.5rem]"> </span>
      <span className="relative inline-block">
        <span aria-hidden className="absolute right-full w-3 text-center">
          ·
        </span>{' '}
        {children}
      </span>
    </>
  );
}

/** Where a feed gives the price, how many there are is the figure that the reader corrects. */
function Quantity({ row, quantity }: Pick<HoldingRowProps, 'row'> & { quantity: DecimalString }) {
  const text = quantityText(useTranslations(), row.unit, quantity, useLocale().locale);
  return (
    <Detail>
      {row.livePriced && row.status !== 'ARCHIVED' ? (
        <DeferredInlineEditor
          holdingId={row.id}
          holdingName={row.name}
          field="quantity"
          display={text}
          initial={quantity}
        />
      ) : (
        text
      )}
    </Detail>
  );
}

function Rate({ rate: { percent, source }, side }: { rate: ExpectedReturn; side: Side }) {
  const t = useTranslations();
  const rate = formatPercent(percent, { locale: useLocale().locale });
  const key = side === 'LIABILITY' ? 'wealth.holdings.cost_a_year' : 'wealth.holdings.rate_a_year';
  return (
    <>
      <Detail>{t(key, { rate })}</Detail>
      {source === 'ESTIMATED' && <Detail>{t('wealth.holding.rate_estimated')}</Detail>}
    </>
  );
}
