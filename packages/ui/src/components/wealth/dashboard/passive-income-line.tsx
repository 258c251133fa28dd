import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatMoney } from '@orvelle/app-core/wealth/format.ts';
import { config } from '@orvelle/config/app-config.ts';
import type { PortfolioSummary } from '@orvelle/wealth/wire/dashboard.ts';
import { SummaryAmount, SummaryLink } from '../figures/summary-link.tsx';
import { useMoneyOptions } from '../use-money-options.ts';

type PassiveIncomeLineProps = NonNullable<PortfolioSummary['passiveIncome']> & { currency: string };

export function PassiveIncomeLine({ perMonth, currency }: PassiveIncomeLineProps) {
  const t = useTranslations();
  const amount = formatMoney(perMonth, currency, useMoneyOptions());
  // The translated sentence has no tag around its figure, so it is cut there.
  const [before, after] = t('wealth.investments.dashboard_line', { amount }).split(amount);
  return (
    <SummaryLink href={config.routes.investments}>
      <span>
        {before}
        <SummaryAmount>{amount}</SummaryAmount>
        {after}
      </span>
    </SummaryLink>
  );
}
