import { formatRelative } from '@orvelle/app-core/wealth/format.ts';
import {
  type FeedPriceForm,
  type FeedPriceLine,
  feedPriceDate,
  feedPriceMessage,
} from '@orvelle/app-core/wealth/instruments.ts';
import type { Freshness } from '@orvelle/wealth/wire/holdings.ts';
import type { ReactNode } from 'react';
import { cx } from '../../../lib/cx.ts';
import { Button } from '../../ui/button.tsx';
import { useTranslations } from '../i18n.ts';
import { useMoneyOptions } from '../use-money-options.ts';
import { MetaSeparator } from './meta-separator.tsx';

const TONE_CLASS: Record<Freshness, string> = {
  fresh: 'text-primary',
  due: 'text-warning',
  overdue: 'text-destructive',
};

/** Each state has a shape too, for a reader who cannot tell the colours apart. */
const SHAPE: Record<Freshness, ReactNode> = {
  fresh: <circle cx="4" cy="4" r="3.5" fill="currentColor" />,
  due: <circle cx="4" cy="4" r="2.9" fill="none" stroke="currentColor" strokeWidth="1.8" />,
  overdue: <path d="M4 .2 7.9 7.6H.1Z" fill="currentColor" />,
};

interface FreshnessDotProps {
  freshness: Freshness;
  priceLine?: FeedPriceLine | null;
  lastConfirmedOn: string | null;
  /** The day that relative dates are phrased against. */
  today: string;
  /** "Still correct". It is offered only once the holding is due. */
  onConfirm?(): void;
  /** Compact in a row, a sentence on a holding's page. */
  form?: 'row' | 'page';
  className?: string;
}

/** How far a holding's figure can be trusted. */
export function FreshnessDot(props: FreshnessDotProps) {
  const { freshness, priceLine, lastConfirmedOn, today, onConfirm, form = 'row', className } = props;
  const t = useTranslations();
  const date = formatRelative(lastConfirmedOn, today, useMoneyOptions());
  const isPage = form === 'page';

  return (
    <div className={cx('figures flex flex-wrap items-center gap-x-3 gap-y-1', className)}>
      <span className={isPage ? 'flex gap-2' : 'flex gap-2 whitespace-nowrap'}>
        <svg
          role="img"
          aria-label={t(`wealth.freshness.${freshness}`)}
          viewBox="0 0 8 8"
          className={`h-lh w-2 shrink-0 ${TONE_CLASS[freshness]}`}
        >
          {SHAPE[freshness]}
        </svg>
        <span>
          {isPage && lastConfirmedOn ? t('wealth.freshness.value_updated', { date }) : date}
          {isPage && priceLine && (
            <>
              <MetaSeparator />
              <PriceText line={priceLine} form="trail" today={today} className="whitespace-nowrap" />
            </>
          )}
        </span>
      </span>
      {!isPage && priceLine && (
        <PriceText line={priceLine} form="line" today={today} className="text-muted-foreground" />
      )}
      {onConfirm && freshness !== 'fresh' && (
        <Button
          variant="outline"
          size={isPage ? 'sm' : 'xs'}
          className={cx('text-foreground', !isPage && '-my-0.5')}
          onClick={() => onConfirm()}
        >
          {t('wealth.freshness.confirm')}
        </Button>
      )}
    </div>
  );
}

interface PriceTextProps {
  line: FeedPriceLine;
  form: FeedPriceForm;
  today: string;
  className?: string;
}

/** What the price feed last did for a holding. */
export function PriceText({ line, form, today, className }: PriceTextProps) {
  const t = useTranslations();
  const { key, on } = feedPriceMessage(line, form);
  const date = feedPriceDate(on, today, useMoneyOptions());
  return <span className={className}>{t(key, { date })}</span>;
}
