import type { ReactNode } from 'react';
import { Button } from '../../ui/button.tsx';

interface FoldToggleProps {
  isUnfolded: boolean;
  onChange: (isUnfolded: boolean) => void;
  children: ReactNode;
}

/** Under a list of which only the first rows show. */
export function FoldToggle({ isUnfolded, onChange, children }: FoldToggleProps) {
  return (
    <Button
      variant="link"
      size="sm"
      aria-expanded={isUnfolded}
      className="mt-3 self-start"
      onClick={() => onChange(!isUnfolded)}
    >
      {children}
    </Button>
  );
}
