import {
  type ContextMeter,
  formatTokenCount,
  type MeterLevel,
} from '@orvelle/app-core/chat/context-meter.ts';
import { cx } from '../../../lib/cx.ts';
import { Tooltip, TooltipContent, TooltipTrigger } from '../../ui/tooltip.tsx';

type MeterTone = { fill: string; text?: string };

const TONES: Record<MeterLevel, MeterTone> = {
  normal: { fill: 'bg-muted-foreground/50' },
  warn: { fill: 'bg-warning', text: 'text-warning' },
  critical: { fill: 'bg-destructive', text: 'text-destructive' },
};

const meterTone = (level: MeterLevel) => TONES[level];

export type MeterReadout = ReturnType<typeof meterReadout>;

export function meterReadout(
  { usedTokens, contextWindow, percent, level }: ContextMeter,
  label: string,
  compact: boolean,
) {
  const counts = contextWindow === null ? [usedTokens] : [usedTokens, contextWindow];
  const tokens = counts.map(formatTokenCount).join(compact ? '/' : ' / ');
  return {
    caption: label,
    figure: percent === null ? tokens : `${percent}%`,
    title: `${label}: ${tokens}${percent === null ? '' : ` (${percent}%)`}`,
    percent,
    tone: meterTone(level),
  };
}

export function ContextMeterFigure({ caption, figure, title, tone }: MeterReadout) {
  return (
    <Tooltip>
      <TooltipTrigger
        render={<p />}
        className={cx(
          'figures mr-4 mb-1.5 self-end text-xs whitespace-nowrap text-muted-foreground select-none',
          tone.text,
        )}
      >
        <span aria-hidden>
          {caption} {figure}
        </span>
        <span className="sr-only">{title}</span>
      </TooltipTrigger>
      <TooltipContent>{title}</TooltipContent>
    </Tooltip>
  );
}

/** Along the composer's upper edge, cut to its corners. */
export function ContextMeterEdge({ percent, tone }: MeterReadout) {
  if (percent === null) return null;
  return (
    <div aria-hidden className="squircle-lg pointer-events-none absolute -inset-px overflow-clip">
      <div
        style={{ width: `${Math.min(100, percent)}%` }}
        className={cx('h-0.5 transition-[width] duration-500', tone.fill)}
      />
    </div>
  );
}
