import type { ComponentProps } from 'react';
import { cx } from '../../lib/cx.ts';

export function Kbd({ className, ...props }: ComponentProps<'kbd'>) {
  return (
    <kbd
      data-slot="kbd"
      {...props}
      className={cx('font-sans text-xs font-medium whitespace-nowrap text-muted-foreground', className)}
    />
  );
}
