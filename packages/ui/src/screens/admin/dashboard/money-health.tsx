import type { DrawnVsCostBlock, FinanceKpis } from '@orvelle/app-core/admin/finance-overview.ts';
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { Button } from '../../../components/ui/button.tsx';
import { Card } from '../../../components/ui/card.tsx';
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '../../../components/ui/collapsible.tsx';
import { cx } from '../../../lib/cx.ts';
import { useFinanceT } from './finance-t.ts';
import { formatCostAmount, formatCreditsAmount } from './format.ts';
import { LedgerIntegrity } from './ledger-integrity.tsx';
import { collectMoneyChecks, type MoneyFacts } from './money-rules.ts';
import { NOT_MEASURED, Panel, StatNote, StatValue } from './panel.tsx';
import { type Reading, StatusChip } from './status-chip.tsx';

const TONES: Record<DrawnVsCostBlock['verdict'], Reading> = {
  covered: 'positive',
  shortfall: 'negative',
  unproven: 'caution',
  idle: 'neutral',
};

const FIGURE_LINE = 'flex flex-wrap items-baseline gap-x-2';

const compactCredits = (credits: number) => formatCreditsAmount(credits, { compact: true });

interface CreditsHeldProps extends Pick<FinanceKpis, 'creditsOutstanding' | 'creditsSpentInRange'> {
  creditsPerUsd: number | null;
}

export function MoneyHealth({ integrity, drawnVsCost, ...credits }: MoneyFacts & CreditsHeldProps) {
  const t = useFinanceT();
  const [isOpen, setIsOpen] = useState(false);
  const checks = collectMoneyChecks({ integrity, drawnVsCost });

  return (
    <Collapsible open={isOpen} onOpenChange={setIsOpen} render={<Card className="gap-0 px-6 py-0" />}>
      <div className="flex flex-wrap items-center justify-between gap-2 py-4">
        {checks.length === 0 ? (
          <StatusChip tone="positive" label={t('health_ok')} />
        ) : (
          <StatusChip tone="caution" label={t('health_issues', { count: checks.length })} />
        )}
        <CollapsibleTrigger render={<Button variant="ghost" size="sm" className="-mr-3" />}>
          {t(isOpen ? 'health_hide' : 'health_show')}
          <ChevronDown className={cx(isOpen && 'rotate-180')} />
        </CollapsibleTrigger>
      </div>
      <CollapsibleContent className="*:border-t">
        {checks.length > 0 && (
          <ul className="flex flex-col gap-2 py-4 font-medium">
            {checks.map(({ id, ...values }) => (
              <li key={id}>{t(`health_check_${id}`, values)}</li>
            ))}
          </ul>
        )}
        <div className="grid gap-6 py-6 @min-[880px]/main:grid-cols-2 @min-[880px]/main:gap-x-18">
          <CreditsHeld {...credits} />
          {drawnVsCost && <DrawnVsCost {...drawnVsCost} />}
        </div>
        <LedgerIntegrity integrity={integrity} />
      </CollapsibleContent>
    </Collapsible>
  );
}

function CreditsHeld({ creditsOutstanding, creditsSpentInRange, creditsPerUsd }: CreditsHeldProps) {
  const t = useFinanceT();
  return (
    <Panel compact title={t('health_credits_title')} hint={t('health_credits_hint')}>
      <div className={FIGURE_LINE}>
        <StatValue>{t('health_credits_amount', { credits: compactCredits(creditsOutstanding) })}</StatValue>
        {creditsPerUsd !== null && creditsPerUsd > 0 && (
          <StatNote>
            {t('health_credits_worth', { amount: formatCostAmount(creditsOutstanding / creditsPerUsd) })}
          </StatNote>
        )}
      </div>
      <StatNote className="text-xs">
        {t('health_credits_spent', { credits: compactCredits(creditsSpentInRange) })}
      </StatNote>
    </Panel>
  );
}

/** The colour of the chip follows the service's verdict, and never the sign of the figure. */
function DrawnVsCost({ verdict, deltaUsd = null, drawnUsd = null, unstamped }: DrawnVsCostBlock) {
  const t = useFinanceT();
  const caveat =
    deltaUsd === null
      ? t('drawn_no_rate')
      : unstamped.rows > 0 &&
        t('drawn_unstamped', { rows: unstamped.rows, credits: compactCredits(unstamped.credits) });

  return (
    <Panel
      compact
      title={t('drawn_title')}
      hint={t(`drawn_${verdict}_hint`)}
      action={<StatusChip tone={TONES[verdict]} label={t(`drawn_${verdict}`)} />}
    >
      <div className={FIGURE_LINE}>
        <StatValue muted={deltaUsd === null}>
          {deltaUsd === null
            ? NOT_MEASURED
            : t(deltaUsd < 0 ? 'drawn_delta_short' : 'drawn_delta_kept', {
                amount: formatCostAmount(Math.abs(deltaUsd)),
              })}
        </StatValue>
        <StatNote>
          {drawnUsd === null ? NOT_MEASURED : formatCostAmount(drawnUsd)} {t('drawn_drawn')}
        </StatNote>
      </div>
      {caveat && <StatNote className="text-xs">{caveat}</StatNote>}
    </Panel>
  );
}
