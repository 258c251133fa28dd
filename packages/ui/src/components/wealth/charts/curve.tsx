import { lazy, Suspense } from 'react';
import { Skeleton } from '../../ui/skeleton.tsx';
import type { CurvePlotProps } from './curve-plot.tsx';

// The chart library is the heaviest part of a page, and no figure should wait for it.
const CurvePlot = lazy(async () => ({ default: (await import('./curve-plot.tsx')).CurvePlot }));

/** A value over time. It fills its parent, which must have a height. */
export function Curve(props: CurvePlotProps) {
  return (
    <Suspense fallback={<CurveSkeleton />}>
      <CurvePlot {...props} />
    </Suspense>
  );
}

export function CurveSkeleton() {
  return (
    <div aria-busy className="size-full pt-2 pb-3">
      <Skeleton className="size-full bg-foreground/4" />
    </div>
  );
}
