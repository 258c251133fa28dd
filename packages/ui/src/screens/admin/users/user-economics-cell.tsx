import type { UserEconomics } from '@orvelle/app-core/admin/admin-rows.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { cx } from '../../../lib/cx.ts';
import { formatCostAmount, formatCreditsAmount } from '../dashboard/format.ts';
import { InfoTip } from '../dashboard/info-tip.tsx';

interface UserEconomicsCellProps {
  economics: UserEconomics | null;
  figure: 'used' | 'cost' | 'profit';
}

export function UserEconomicsCell({ economics, figure }: UserEconomicsCellProps) {
  const t = useTranslations('screens.admin.users.economics');
  if (!economics) return <span className="text-muted-foreground">—</span>;

  const { usedCredits, costUsd, profitUsd, costComplete, revenueOtherCurrency } = economics;
  if (figure === 'used') {
    return (
      <span title={formatCreditsAmount(usedCredits)}>
        {formatCreditsAmount(usedCredits, { compact: true })}
      </span>
    );
  }

  const isProfit = figure === 'profit';
  const caveats = [
    !costComplete && t(isProfit ? 'profit_upper_bound' : 'cost_incomplete'),
    isProfit && revenueOtherCurrency && t('profit_usd_only'),
  ].filter(Boolean);
  return (
    <span className="inline-flex items-center gap-1">
      <span className={cx(isProfit && 'font-semibold', isProfit && profitUsd < 0 && 'text-destructive')}>
        {formatCostAmount(isProfit ? profitUsd : costUsd)}
      </span>
      {caveats.length > 0 && <InfoTip text={caveats.join(' ')} />}
    </span>
  );
}
