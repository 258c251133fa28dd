import type { BillingHistoryRow, BillingHistoryStep } from '@orvelle/app-core/api/billing-routes.ts';
import {
  BillingRunExpansionContext,
  billingDescriptionLabel,
  billingFeatureLabel,
  billingRunStepsId,
} from '@orvelle/app-core/billing/history-labels.ts';
import type { Translate } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { pricingConfig } from '@orvelle/config/pricing.ts';
import { formatBillingHistoryAmount, formatCreditBalance } from '@orvelle/utils/helpers/credits.ts';
import { ChevronRight } from 'lucide-react';
import { use } from 'react';
import { cx } from '../../../lib/cx.ts';
import { LocalDate } from '../../_shared/table/local-date.tsx';

type Run = NonNullable<BillingHistoryRow['run']>;

function billingRunLabel(t: Translate, feature: string | null | undefined, { title, stepCount: count }: Run) {
  if (feature === 'ai.automation') return t('screens.billingHistory.run.automation', { count });
  if (feature !== 'ai.chat')
    return t('screens.billingHistory.run.other', { feature: billingFeatureLabel(t, feature ?? ''), count });
  return title
    ? t('screens.billingHistory.run.chat', { title, count })
    : t('screens.billingHistory.run.chat_untitled', { count });
}

export function BillingRunToggle({
  rowId,
  feature,
  run,
}: {
  rowId: string;
  feature?: string | null;
  run: Run;
}) {
  const t = useTranslations();
  const { isExpanded, toggle } = use(BillingRunExpansionContext);
  const isOpen = isExpanded(rowId);
  return (
    <button
      type="button"
      aria-expanded={isOpen}
      aria-controls={billingRunStepsId(rowId)}
      onClick={() => toggle(rowId)}
      className="focus-ring icons -ml-1 flex gap-1 rounded-sm pr-1 text-left font-medium underline-offset-4 hover:underline"
    >
      <ChevronRight aria-hidden className={cx('mt-0.5 text-muted-foreground', isOpen && 'rotate-90')} />
      {billingRunLabel(t, feature, run)}
    </button>
  );
}

const DATE_CELL = 'figures col-span-2 ml-4 text-xs whitespace-nowrap text-muted-foreground';
const FIGURE_CELL = 'figures text-right whitespace-nowrap';

export function BillingRunSteps({ steps }: { steps: readonly BillingHistoryStep[] }) {
  const t = useTranslations();
  const showsBalance = pricingConfig.credits.enabled;
  return (
    <table aria-label={t('screens.billingHistory.run.steps')} className="[&_tr]:py-1">
      <thead className="text-left text-xs text-muted-foreground [&_th]:font-medium">
        <tr>
          <th className={DATE_CELL}>{t('screens.billingHistory.columns.date')}</th>
          <th>{t('screens.billingHistory.columns.description')}</th>
          <th className={FIGURE_CELL}>{t('screens.billingHistory.columns.amount')}</th>
          {showsBalance && <th className={FIGURE_CELL}>{t('screens.billingHistory.columns.credits')}</th>}
        </tr>
      </thead>
      <tbody>
        {steps.map(({ id, createdAt, description, amount, creditsAfter }) => (
          <tr key={id}>
            <td className={DATE_CELL}>
              <LocalDate value={createdAt} /> <LocalDate value={createdAt} timeOnly />
            </td>
            <td className="wrap-anywhere">{billingDescriptionLabel(t, description)}</td>
            <td className={FIGURE_CELL}>{formatBillingHistoryAmount(amount)}</td>
            {showsBalance && (
              <td className={cx(FIGURE_CELL, 'text-muted-foreground')}>
                {formatCreditBalance(creditsAfter)}
              </td>
            )}
          </tr>
        ))}
      </tbody>
    </table>
  );
}
