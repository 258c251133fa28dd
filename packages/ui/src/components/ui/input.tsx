import type { ComponentProps } from 'react';
import { cx } from '../../lib/cx.ts';
import { FIELD_SURFACE } from './field-surface.ts';

export function Input({ className, ...props }: ComponentProps<'input'>) {
  return (
    <input
      data-slot="input"
      dir="auto"
      className={cx(
        FIELD_SURFACE,
        'h-9 w-full min-w-0 px-3 disabled:pointer-events-none',
        'file:mr-3 file:h-full file:border-0 file:bg-transparent file:font-medium file:text-foreground',
        className,
      )}
      {...props}
    />
  );
}
