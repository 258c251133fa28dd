import { TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { cx } from '../../lib/cx.ts';
import { TryAgainButton } from './try-again-button.tsx';

interface StaleFiguresNoteProps {
  children: ReactNode;
  action?: ReactNode;
  className?: string;
}

/** The one amber line above figures that may be out of date. */
export function StaleFiguresNote({ children, action, className }: StaleFiguresNoteProps) {
  return (
    <div
      role="status"
      className={cx('flex flex-wrap items-center gap-x-3 gap-y-2 under-panel-button:first:pr-11', className)}
    >
      <p className="flex max-w-fit grow basis-72 gap-2 text-warning">
        <TriangleAlert aria-hidden className="mt-0.5 size-4 shrink-0" />
        {children}
      </p>
      {action}
    </div>
  );
}

interface NoteRetryButtonProps {
  label: string;
  onRetry: () => unknown;
  isRetrying?: boolean;
}

export function NoteRetryButton({ label, onRetry, isRetrying }: NoteRetryButtonProps) {
  return (
    <TryAgainButton variant="secondary" size="sm" loading={isRetrying} onClick={() => onRetry()}>
      {label}
    </TryAgainButton>
  );
}
