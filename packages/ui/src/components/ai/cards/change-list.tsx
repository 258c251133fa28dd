import type { ToolApprovalPreviewItem } from '@orvelle/ai/tool-approval.ts';
import { ArrowRight } from 'lucide-react';
import { cx } from '../../../lib/cx.ts';
import { ApprovalValue } from './approval-value.tsx';

interface ChangeListProps {
  items: readonly ToolApprovalPreviewItem[];
  /** Passed in, because the widgets draw this list too, with texts of their own. */
  labels: { before: string; after: string; unread: string };
  id?: string;
  className?: string;
}

export function ChangeList({ items, labels, id, className }: ChangeListProps) {
  return (
    <ul id={id} className={cx('divide-y text-sm', className)}>
      {items.map(({ label, target, before, after }, index) => (
        <li key={index} className="flex flex-col gap-1.5 py-3 first:pt-0 last:pb-0">
          <p className="flex flex-wrap gap-x-2 text-muted-foreground">
            {label}
            {target && target.id !== items[index - 1]?.target?.id && (
              <ApprovalValue tone="target" text={target.label} />
            )}
          </p>
          {(before !== undefined || after !== undefined) && (
            <p className="relative flex flex-wrap items-center gap-x-2 gap-y-1">
              {before !== undefined && <span className="sr-only">{labels.before}: </span>}
              {before === null && <span className="text-muted-foreground">{labels.unread}</span>}
              {typeof before === 'string' && <ApprovalValue tone="before" text={before} />}
              {before !== undefined && after !== undefined && (
                <ArrowRight aria-hidden className="size-3.5 shrink-0 text-muted-foreground" />
              )}
              {after !== undefined && (
                <>
                  <span className="sr-only">{labels.after}: </span>
                  <ApprovalValue tone="after" text={after} />
                </>
              )}
            </p>
          )}
        </li>
      ))}
    </ul>
  );
}
