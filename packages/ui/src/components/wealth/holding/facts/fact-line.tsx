import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { MessageKey } from '@orvelle/i18n/lib/message-key.ts';
import type { ComponentProps, ReactNode } from 'react';
import { cx } from '../../../../lib/cx.ts';
import { Button } from '../../../ui/button.tsx';
import { useWorkspaceAccess } from '../../workspace-access.tsx';

interface FactLineProps extends ComponentProps<'div'> {
  label: string;
  /** Stands beside the label. */
  info?: ReactNode;
}

/** A value too long to stand beside its label goes below it. */
export function FactLine({ label, info, className, children, ...props }: FactLineProps) {
  return (
    <div
      {...props}
      className={cx('flex min-h-11 flex-wrap items-center gap-x-4 border-b py-1.5 last:border-0', className)}
    >
      <dt className="flex min-h-6 items-center gap-1 wrap-anywhere text-muted-foreground">
        {label}
        {info}
      </dt>
      <dd className="figures ml-auto flex min-w-0 flex-wrap items-center justify-end gap-x-2 text-right font-medium wrap-anywhere">
        {children}
      </dd>
    </div>
  );
}

interface DialogFactProps {
  label: string;
  value: string | null;
  /** Stands in for a value that is null. */
  emptyText?: string;
  /** The button's word while there is no value; then it is "Change". */
  emptyVerbKey?: MessageKey;
  /** Without it the fact is only shown. */
  onEdit?(): void;
}

/** A fact that is changed in a dialog. */
export function DialogFact({
  label,
  value,
  emptyText,
  emptyVerbKey = 'wealth.holding.fact_set',
  onEdit,
}: DialogFactProps) {
  const t = useTranslations();
  const { readOnly } = useWorkspaceAccess();
  const verb = t(value === null ? emptyVerbKey : 'wealth.holding.fact_change');
  return (
    <FactLine label={label}>
      {value !== null && <span>{value}</span>}
      {value === null && emptyText && <span className="font-normal text-muted-foreground">{emptyText}</span>}
      {onEdit && !readOnly && (
        <Button
          variant="link"
          className="h-6"
          aria-label={`${verb} ${label.toLowerCase()}`}
          onClick={() => onEdit()}
        >
          {verb}
        </Button>
      )}
    </FactLine>
  );
}
