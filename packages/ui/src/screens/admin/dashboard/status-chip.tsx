import { Badge } from '../../../components/ui/badge.tsx';
import { StatusDot, type StatusDotTone } from '../../../components/ui/status-dot.tsx';

export type Reading = 'positive' | 'caution' | 'negative' | 'neutral';

const DOT_TONE: Record<Reading, StatusDotTone> = {
  positive: 'online',
  caution: 'warning',
  negative: 'error',
  neutral: 'idle',
};

const TINTS: Record<Reading, string> = {
  positive: 'bg-primary/10 text-primary',
  caution: 'bg-warning/10 text-warning',
  negative: 'bg-destructive/10 text-destructive',
  neutral: '',
};

/** The label states the verdict; the colour only repeats it. */
export function StatusChip({ tone, label }: { tone: Reading; label: string }) {
  return (
    <Badge variant="muted" className={TINTS[tone]}>
      <StatusDot tone={DOT_TONE[tone]} />
      {label}
    </Badge>
  );
}
