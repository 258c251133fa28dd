import { cx } from '@orvelle/ui/lib/cx.ts';
import type { ReactNode } from 'react';

interface SpecimenProps {
  title: string;
  /** Takes the page's whole width instead of one column. */
  wide?: boolean;
  /** The children stand in a wrapping row unless this says otherwise. */
  className?: string;
  children: ReactNode;
}

export function Specimen({ title, wide, className, children }: SpecimenProps) {
  return (
    <section className={cx('flex min-w-0 flex-col gap-4', wide && 'col-span-full')}>
      <h2 className="border-b pb-2 text-xs font-medium text-muted-foreground">{title}</h2>
      <div className={cx('flex flex-wrap items-center gap-2', className)}>{children}</div>
    </section>
  );
}
