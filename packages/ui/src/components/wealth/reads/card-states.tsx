import type { ComponentProps, ReactNode } from 'react';
import { Skeleton } from '../../ui/skeleton.tsx';
import { TryAgainButton } from '../../ui/try-again-button.tsx';

/** Placeholders for the rows of a card or a dialog, while these are being read. */
export function PlaceholderRows({ count, ...props }: { count: number } & ComponentProps<'div'>) {
  return (
    <div aria-busy {...props} className="flex flex-col gap-3">
      {Array.from({ length: count }, (_, row) => (
        <Skeleton key={row} className="h-10" />
      ))}
    </div>
  );
}

interface ReadFailedLineProps {
  retryLabel: string;
  onRetry(): unknown;
  isRetrying?: boolean;
  children: ReactNode;
}

/** Stands in place of the rows of a card or a dialog when their first read has failed. */
export function ReadFailedLine({ retryLabel, onRetry, isRetrying, children }: ReadFailedLineProps) {
  return (
    <div role="alert" className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
      <p className="text-muted-foreground">{children}</p>
      <TryAgainButton variant="outline" size="sm" loading={isRetrying} onClick={() => onRetry()}>
        {retryLabel}
      </TryAgainButton>
    </div>
  );
}
