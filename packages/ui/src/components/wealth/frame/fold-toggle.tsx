import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { cx } from '../../../lib/cx.ts';
import { Button } from '../../ui/button.tsx';

interface FoldToggleProps {
  isUnfolded: boolean;
  onChange: (isUnfolded: boolean) => void;
  /** For rows that most readers never need. */
  isQuiet?: boolean;
  children: ReactNode;
}

/** Stands under a list that shows only some of its rows, and unfolds the others. */
export function FoldToggle({ isUnfolded, onChange, isQuiet = false, children }: FoldToggleProps) {
  return (
    <Button
      variant={isQuiet ? 'ghost' : 'link'}
      size="sm"
      aria-expanded={isUnfolded}
      className={cx('mt-3 self-start', isQuiet && '-mb-1.5 -ml-3')}
      onClick={() => onChange(!isUnfolded)}
    >
      {children}
      {isQuiet && <ChevronDown aria-hidden className={isUnfolded ? 'rotate-180' : undefined} />}
    </Button>
  );
}
