import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatMoney } from '@orvelle/app-core/wealth/format.ts';
import {
  contributionsShown,
  formatReturn,
  growthOf,
  signedFigure,
} from '@orvelle/app-core/wealth/investments.ts';
import type { Contributions } from '@orvelle/wealth/wire/investments.ts';
import type { ReactNode } from 'react';
import { cx } from '../../../lib/cx.ts';
import { TONE_CLASS } from '../figures/change-chip.tsx';
import { RULED_LIST, TitledCard } from '../frame/titled-card.tsx';
import { useMoneyOptions } from '../use-money-options.ts';
import { SignedFigure } from './signed-figure.tsx';

interface ContributionsCardProps {
  split: Contributions;
  baseCurrency: string;
}

/** How much of the range's move was the reader's own money. */
export function ContributionsCard({ split, baseCurrency }: ContributionsCardProps) {
  const t = useTranslations();
  const options = useMoneyOptions();
  if (!contributionsShown(split)) return null;

  const growth = growthOf(split);
  const move = signedFigure(split.deltaBase, baseCurrency, options);
  return (
    <TitledCard title={t('wealth.investments.split_title')} className="figures">
      {growth == null ? (
        <p className={cx('text-xl font-semibold tracking-[-0.015em]', TONE_CLASS[move.tone])}>
          {t(
            split.deltaPercent == null
              ? 'wealth.investments.split_moved'
              : 'wealth.investments.split_moved_pct',
            {
              amount: move.text,
              percent: formatReturn(split.deltaPercent, options),
            },
          )}
        </p>
      ) : (
        <dl className={RULED_LIST}>
          <Line label={t('wealth.investments.split_added')}>
            {formatMoney(split.contributedBase, baseCurrency, options)}
          </Line>
          <Line label={t('wealth.investments.split_taken')}>
            {formatMoney(split.withdrawnBase, baseCurrency, options)}
          </Line>
          <Line label={t('wealth.investments.split_growth')}>
            <SignedFigure amount={growth} currency={baseCurrency} />
          </Line>
        </dl>
      )}
    </TitledCard>
  );
}

function Line({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="flex flex-wrap items-baseline gap-x-3">
      <dt className="text-muted-foreground">{label}</dt>
      <dd className="ml-auto font-medium wrap-anywhere">{children}</dd>
    </div>
  );
}
