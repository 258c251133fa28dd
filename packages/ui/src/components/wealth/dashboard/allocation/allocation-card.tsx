import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { type AmountsByKey, lookThroughDiffers } from '@orvelle/app-core/wealth/shape.ts';
import { lowerCase } from '@orvelle/i18n/lib/message-key.ts';
import { useId, useState } from 'react';
import { Switch } from '../../../ui/switch.tsx';
import { ChartSwitch } from '../../charts/chart-switch.tsx';
import { InfoControl } from '../../figures/info-control.tsx';
import { TitledCard } from '../../frame/titled-card.tsx';
import { LiquidityBreakdown } from './liquidity-breakdown.tsx';
import type { SplitBook } from './split-notes.tsx';
import { TypeBreakdown } from './type-breakdown.tsx';

const VIEWS = ['TYPE', 'LIQUIDITY'] as const;

interface AllocationCardProps extends SplitBook {
  /** Every fund and pension as one slice. */
  asHeld: AmountsByKey;
  /** The same, split into what they hold. */
  lookThrough: AmountsByKey;
  /** With it the card offers its second view. */
  byLiquidity?: AmountsByKey;
  className?: string;
}

export function AllocationCard({
  asHeld,
  lookThrough,
  byLiquidity,
  className,
  ...book
}: AllocationCardProps) {
  const t = useTranslations();
  const [view, setView] = useState<(typeof VIEWS)[number]>('TYPE');
  const [looksThrough, setLooksThrough] = useState(false);
  const canLookThrough = lookThroughDiffers(asHeld, lookThrough);

  const viewSwitch = byLiquidity && (
    <ChartSwitch
      name={t('wealth.dashboard.allocation_view')}
      values={VIEWS}
      value={view}
      onChange={setView}
      labelOf={(value) => t(`wealth.dashboard.by_${lowerCase(value)}`)}
    />
  );
  return (
    <TitledCard title={t('wealth.dashboard.allocation')} action={viewSwitch} className={className}>
      {/* At the top, so that it stays put when the card beside it grows. */}
      <div className="@container">
        {byLiquidity && view === 'LIQUIDITY' ? (
          <LiquidityBreakdown byLiquidity={byLiquidity} {...book} />
        ) : (
          <TypeBreakdown bySuperclass={looksThrough && canLookThrough ? lookThrough : asHeld} {...book}>
            {canLookThrough && <LookThroughSwitch isOn={looksThrough} onChange={setLooksThrough} />}
          </TypeBreakdown>
        )}
      </div>
    </TitledCard>
  );
}

function LookThroughSwitch({ isOn, onChange }: { isOn: boolean; onChange: (isOn: boolean) => void }) {
  const t = useTranslations();
  const id = useId();
  const label = t('wealth.dashboard.look_through');
  return (
    <div className="flex items-center gap-1.5">
      <Switch id={id} checked={isOn} onCheckedChange={onChange} />
      <label htmlFor={id} className="pl-1 text-muted-foreground">
        {label}
      </label>
      <InfoControl label={label}>{t('wealth.dashboard.look_through_hint')}</InfoControl>
    </div>
  );
}
