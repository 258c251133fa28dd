import type { ComponentProps } from 'react';
import { cx } from '../../lib/cx.ts';

const variants = {
  default: 'bg-primary text-primary-foreground font-semibold shadow-raised hover:brightness-110',
  outline: 'bg-card shadow-quiet hover:bg-muted dark:bg-white/4 dark:hover:bg-white/8',
};

type ButtonProps = ComponentProps<'button'> & { variant?: keyof typeof variants };

export function Button({ variant = 'default', className, ...props }: ButtonProps) {
  return (
    <button
      type="button"
      data-slot="button"
      {...props}
      className={cx(
        'squircle focus-ring inline-flex h-9 shrink-0 items-center justify-center gap-2 px-3.5 text-sm font-medium whitespace-nowrap',
        'transition-[background-color,filter] duration-100 disabled:pointer-events-none disabled:opacity-50',
        variants[variant],
        className,
      )}
    />
  );
}
