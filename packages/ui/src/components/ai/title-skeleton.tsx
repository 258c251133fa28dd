import { cx } from '../../lib/cx.ts';
import { Skeleton } from '../ui/skeleton.tsx';

/** Stands in for a conversation's title until its first turn has come back. */
export function TitleSkeleton({ className }: { className?: string }) {
  return (
    <div aria-hidden className={cx('flex min-w-0 items-center', className)}>
      <Skeleton className="h-3 w-28 max-w-full rounded-sm" />
    </div>
  );
}
