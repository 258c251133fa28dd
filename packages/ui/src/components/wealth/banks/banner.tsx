import { TriangleAlert } from 'lucide-react';
import type { ComponentProps, ReactNode } from 'react';
import { cx } from '../../../lib/cx.ts';

const TONES = { warning: 'text-warning', destructive: 'text-destructive' };

interface BannerProps extends ComponentProps<'div'> {
  tone: keyof typeof TONES;
  action?: ReactNode;
}

/** One sentence and one action, which goes below it where there is no room. */
export function Banner({ tone, action, className, children, ...props }: BannerProps) {
  return (
    <div
      {...props}
      className={cx(
        'flex min-h-8 flex-wrap items-center justify-between gap-x-4 gap-y-2 border-l-2 border-current pl-3',
        TONES[tone],
        className,
      )}
    >
      <p className="icons flex grow basis-56 gap-2.5">
        <TriangleAlert aria-hidden className="mt-0.5 fill-current/22" />
        <span className="min-w-0 text-pretty text-foreground">{children}</span>
      </p>
      {action && <div className="flex text-foreground">{action}</div>}
    </div>
  );
}
