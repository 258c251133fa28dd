import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import { cx } from '../../../lib/cx.ts';
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '../../ui/collapsible.tsx';
import { RULED_LIST } from '../frame/titled-card.tsx';

interface FoldedListProps {
  rows: ReactNode[];
  foldedRows: ReactNode[];
  /** Names how many are folded away. */
  foldLabel: string;
}

/** The rows that matter most, and the others behind a line that opens in place. */
export function FoldedList({ rows, foldedRows, foldLabel }: FoldedListProps) {
  const hasRows = rows.length > 0;
  return (
    <>
      {hasRows && <ul className={RULED_LIST}>{rows}</ul>}
      {foldedRows.length > 0 && (
        <Collapsible className={cx(hasRows && 'mt-3 border-t pt-3')}>
          <CollapsibleTrigger className="group squircle focus-ring -my-1.5 flex min-h-8 items-center gap-1.5 text-muted-foreground hover:text-foreground">
            <ChevronDown
              aria-hidden
              className="size-4 transition-transform group-data-panel-open:rotate-180"
            />
            {foldLabel}
          </CollapsibleTrigger>
          <CollapsibleContent>
            <ul className={cx(RULED_LIST, 'pt-4')}>{foldedRows}</ul>
          </CollapsibleContent>
        </Collapsible>
      )}
    </>
  );
}
