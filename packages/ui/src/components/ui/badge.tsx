import { useRender } from '@base-ui/react/use-render';
import { cva, type VariantProps } from 'class-variance-authority';
import { cx } from '../../lib/cx.ts';

const badgeVariants = cva(
  [
    'focus-ring inline-flex h-6 w-fit shrink-0 items-center justify-center gap-1.5 rounded-full px-2.5',
    'text-xs font-medium whitespace-nowrap [&>svg]:size-3.5 [&>svg]:shrink-0',
  ],
  {
    variants: {
      variant: {
        default: 'bg-primary/10 text-primary inset-ring inset-ring-primary/30',
        secondary: 'bg-accent text-accent-foreground',
        muted: 'bg-muted text-muted-foreground',
        destructive: 'bg-destructive/10 text-destructive',
        outline: 'text-muted-foreground shadow-card',
      },
    },
    defaultVariants: { variant: 'default' },
  },
);

export type BadgeProps = useRender.ComponentProps<'span'> & VariantProps<typeof badgeVariants>;

export function Badge({ variant = 'default', render, className, ...props }: BadgeProps) {
  return useRender({
    defaultTagName: 'span',
    render,
    state: { slot: 'badge', variant },
    props: { ...props, className: cx(badgeVariants({ variant }), className) },
  });
}
