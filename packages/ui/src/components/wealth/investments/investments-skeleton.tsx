import { Skeleton } from '../../ui/skeleton.tsx';
import { CARD_ROW, INVESTMENTS_COLUMN } from './investments-layout.ts';

export function InvestmentsSkeleton() {
  return (
    <div aria-busy className={INVESTMENTS_COLUMN}>
      <div className="flex flex-col gap-2.5 py-0.75">
        <Skeleton className="h-3.5 w-28" />
        <Skeleton className="h-10 w-64 max-w-full" />
        <Skeleton className="h-3.5 w-56 max-w-full" />
      </div>
      <Skeleton className="mt-11 h-55 rounded-xl" />
      <div className={CARD_ROW}>
        <Skeleton className="h-48 rounded-xl" />
        <Skeleton className="h-48 rounded-xl" />
        <Skeleton className="h-48 rounded-xl" />
      </div>
    </div>
  );
}
