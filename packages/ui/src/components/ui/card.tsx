import type { ComponentProps } from 'react';
import { cx } from '../../lib/cx.ts';

export function Card({ className, ...props }: ComponentProps<'section'>) {
  return (
    <section
      data-slot="card"
      {...props}
      className={cx('squircle-lg flex flex-col gap-6 bg-card py-6 shadow-card', className)}
    />
  );
}
