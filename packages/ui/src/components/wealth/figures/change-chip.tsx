import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { ChangeFigure } from '@orvelle/app-core/wealth/format.ts';
import { TrendingDown, TrendingUp } from 'lucide-react';
import { cx } from '../../../lib/cx.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from '../../ui/tooltip.tsx';

export const TONE_CLASS: Readonly<Record<ChangeFigure['tone'], string>> = {
  positive: 'text-primary',
  negative: 'text-destructive',
  neutral: 'text-muted-foreground',
};

const TONE_GLYPH = { positive: TrendingUp, negative: TrendingDown, neutral: null };

interface ChangeChipProps {
  /** Null when the window cannot be compared. */
  change: ChangeFigure | null;
  /** Says why there is no change. */
  pendingLabel?: string;
  /** The window that the change is measured over. */
  rangeLabel?: string;
  /** The tooltip, or null for none. The default is true only of the reader's own figures. */
  explanation?: string | null;
}

export function ChangeChip({ change, pendingLabel, rangeLabel, explanation }: ChangeChipProps) {
  const t = useTranslations();
  if (!change)
    return pendingLabel ? <span className="text-xs text-muted-foreground">{pendingLabel}</span> : null;

  const Glyph = TONE_GLYPH[change.tone];
  const pill = {
    'data-slot': 'change-chip',
    className: cx(
      'figures inline-flex h-6 w-fit items-center gap-1.5 rounded-full px-2.5 text-xs font-semibold whitespace-nowrap shadow-card',
      TONE_CLASS[change.tone],
    ),
    children: (
      <>
        {Glyph && <Glyph aria-hidden className="size-3.5" />}
        {change.text} {rangeLabel && <span className="font-normal text-muted-foreground">{rangeLabel}</span>}
      </>
    ),
  };
  if (explanation === null) return <span {...pill} />;

  return (
    <Tooltip>
      <TooltipTrigger delay={0} closeOnClick={false} {...pill} />
      <TooltipContent>{explanation ?? t('wealth.dashboard.change_tooltip')}</TooltipContent>
    </Tooltip>
  );
}
