import { cx } from '../../lib/cx.ts';
import { Spinner } from '../ui/spinner.tsx';

export function NotificationsLoadingBlock({ compact = false }: { compact?: boolean }) {
  return (
    <div aria-busy className={cx('grid flex-1 place-items-center', compact ? 'py-8' : 'py-16')}>
      <Spinner className={cx('text-muted-foreground', !compact && 'size-6')} />
    </div>
  );
}
