import { cx } from '../../../lib/cx.ts';
import { Card } from '../../ui/card.tsx';
import { Skeleton } from '../../ui/skeleton.tsx';
import { CHART_HEIGHT, PAGE_GRID, ROW_TWO } from './spending-layout.ts';

export function SpendingSkeleton() {
  return (
    <div aria-busy data-testid="spending-loading" className={PAGE_GRID}>
      <div className="flex flex-col gap-4">
        <div className="border-b pb-4">
          <Skeleton className="h-8 w-52 rounded-full" />
        </div>
        <div className="flex justify-between gap-4">
          <Skeleton className="h-8 w-64" />
          <Skeleton className="h-8 w-40" />
        </div>
      </div>
      <FiguresSkeleton />
    </div>
  );
}

export function FiguresSkeleton() {
  return (
    <div aria-busy className={PAGE_GRID}>
      <div className="my-2 flex flex-col gap-2.5 py-0.75">
        <Skeleton className="h-3.5 w-20" />
        <Skeleton className="h-10 w-56 max-w-full" />
        <Skeleton className="h-3.5 w-64 max-w-full" />
      </div>
      <Skeleton className="h-8 w-36" />
      <Card className="px-6">
        <Skeleton className="mt-2 h-4 w-44" />
        <Skeleton className={cx(CHART_HEIGHT, '-mb-3')} />
      </Card>
      <div className={ROW_TWO}>
        <Skeleton className="h-60 rounded-xl" />
        <Skeleton className="h-60 rounded-xl" />
      </div>
    </div>
  );
}
