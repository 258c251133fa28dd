import { cva, type VariantProps } from 'class-variance-authority';
import type { ComponentProps } from 'react';
import { cx } from '../../lib/cx.ts';

export const alertVariants = cva(
  [
    'squircle relative grid w-full grid-cols-[0_1fr] items-start gap-y-0.5 border bg-card px-4 py-3 text-sm',
    'has-[>svg]:grid-cols-[1rem_1fr] has-[>svg]:gap-x-3 [&>svg]:size-4 [&>svg]:translate-y-0.5',
  ],
  {
    variants: {
      variant: {
        default: 'text-card-foreground',
        destructive: 'text-destructive *:data-[slot=alert-description]:text-destructive/90',
      },
    },
    defaultVariants: { variant: 'default' },
  },
);

export function Alert({
  variant,
  className,
  ...props
}: ComponentProps<'div'> & VariantProps<typeof alertVariants>) {
  return (
    <div data-slot="alert" role="alert" {...props} className={cx(alertVariants({ variant }), className)} />
  );
}

export function AlertTitle({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="alert-title"
      {...props}
      className={cx('col-start-2 line-clamp-1 min-h-4 font-medium tracking-[-0.01em]', className)}
    />
  );
}

export function AlertDescription({ className, ...props }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="alert-description"
      {...props}
      className={cx(
        'col-start-2 grid justify-items-start gap-1 text-sm text-pretty text-muted-foreground [&_p]:leading-relaxed',
        className,
      )}
    />
  );
}
