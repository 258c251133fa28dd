import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { ALL_ACCOUNTS, accountFilterOptions } from '@orvelle/app-core/wealth/spending/account-filter.ts';
import { isLatestPeriod, periodLabel } from '@orvelle/app-core/wealth/spending/periods.ts';
import {
  EARLIEST_DAY,
  SPENDING_GRANULARITIES,
  type SpendingGranularity,
  type SpendingPeriod,
  stepPeriod,
} from '@orvelle/wealth/spending-period.ts';
import type { SpendingAccount } from '@orvelle/wealth/wire/spending.ts';
import { ChevronLeft, ChevronRight } from 'lucide-react';
import { cx } from '../../../lib/cx.ts';
import { Button } from '../../ui/button.tsx';
import { SegmentedChoice } from '../../ui/segmented-choice.tsx';
import { CustomRange } from './custom-range.tsx';
import { FilterSelect } from './filter-select.tsx';

interface PeriodBarProps {
  period: SpendingPeriod;
  today: string;
  accounts: readonly SpendingAccount[];
  accountFilter: string;
  onStep(direction: 1 | -1): void;
  onGranularity(granularity: SpendingGranularity): void;
  onCustom(from: string, to: string): void;
  onAccountFilter(value: string): void;
}

export function PeriodBar(props: PeriodBarProps) {
  const { period, today, accountFilter, onStep } = props;
  const t = useTranslations();
  const { locale } = useLocale();
  const [, ...filters] = accountFilterOptions(props.accounts);
  const hasBanks = filters.some(({ kind }) => kind === 'bank');
  const namesDays = period.granularity === 'week' || period.granularity === 'custom';

  return (
    <div data-testid="spending-period-bar" className="flex flex-wrap justify-between gap-x-4 gap-y-3">
      <div className="flex flex-wrap gap-2 @max-[45rem]/main:w-full">
        <SegmentedChoice
          size="sm"
          className="*:px-3 *:text-sm @max-[30rem]/main:w-full @max-[30rem]/main:*:flex-1"
          label={t('wealth.spending.period.label')}
          value={period.granularity}
          options={SPENDING_GRANULARITIES.map((value) => ({
            value,
            label: t(`wealth.spending.period.${value}`),
          }))}
          onChange={props.onGranularity}
        />
        {period.granularity === 'custom' && (
          <CustomRange period={period} today={today} onApply={props.onCustom} />
        )}
      </div>
      <div className="flex flex-wrap justify-between gap-3 @max-[45rem]/main:w-full">
        <div className="flex items-center gap-1 @max-[30rem]/main:w-full">
          <Button
            variant="ghost"
            size="icon-sm"
            className="text-foreground"
            aria-label={t('wealth.spending.period.previous')}
            disabled={stepPeriod(period, -1).from < EARLIEST_DAY}
            focusableWhenDisabled
            onClick={() => onStep(-1)}
          >
            <ChevronLeft aria-hidden />
          </Button>
          <p
            aria-live="polite"
            data-testid="spending-period-label"
            // Room for the longest name, so that the arrows stay under the pointer from step to step.
            className={cx('figures grow text-center font-medium', namesDays ? 'min-w-48' : 'min-w-30')}
          >
            {periodLabel(period, locale)}
          </p>
          <Button
            variant="ghost"
            size="icon-sm"
            className="text-foreground"
            aria-label={t('wealth.spending.period.next')}
            disabled={isLatestPeriod(period, today)}
            focusableWhenDisabled
            onClick={() => onStep(1)}
          >
            <ChevronRight aria-hidden />
          </Button>
        </div>
        {filters.length > 1 && (
          <FilterSelect
            label={t('wealth.spending.period.accounts_label')}
            anyLabel={t('wealth.spending.period.all_accounts')}
            options={filters.map(({ value, label, kind }) => ({
              value,
              label: label ?? '',
              isIndented: hasBanks && kind === 'account',
            }))}
            value={accountFilter === ALL_ACCOUNTS ? null : accountFilter}
            onChange={(value) => props.onAccountFilter(value ?? ALL_ACCOUNTS)}
            testId="spending-account-filter"
            className="w-auto max-w-60 min-w-37 @max-[30rem]/main:w-full @max-[30rem]/main:max-w-full"
          />
        )}
      </div>
    </div>
  );
}
