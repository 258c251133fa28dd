import { Ellipsis } from 'lucide-react';
import type { ReactNode } from 'react';
import { Button } from '../../components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../../components/ui/dropdown-menu.tsx';

/** The `meta` of its column: it stays in sight where the table has to scroll sideways. */
export const MENU_COLUMN = { className: '-right-1 @max-4xl/main:sticky @max-4xl/main:bg-background' };

interface RowMenuProps {
  label: string;
  /** The label also heads the menu. */
  isHeaded?: boolean;
  children: ReactNode;
}

export function RowMenu({ label, isHeaded, children }: RowMenuProps) {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger aria-label={label} render={<Button variant="ghost" size="icon-sm" />}>
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="w-auto min-w-48">
        {isHeaded && (
          <>
            <DropdownMenuLabel>{label}</DropdownMenuLabel>
            <DropdownMenuSeparator />
          </>
        )}
        {children}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
