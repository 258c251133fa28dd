import type { ComponentProps } from 'react';
import { cx } from '../../lib/cx.ts';
import { FIELD_SURFACE } from './field-surface.ts';

export function Textarea({ className, ...props }: ComponentProps<'textarea'>) {
  return (
    <textarea
      data-slot="textarea"
      dir="auto"
      autoComplete="off"
      className={cx(FIELD_SURFACE, 'field-sizing-content block min-h-16 w-full px-3 py-2', className)}
      {...props}
    />
  );
}
