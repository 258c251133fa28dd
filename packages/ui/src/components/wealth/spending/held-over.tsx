import type { ComponentProps } from 'react';
import { cx } from '../../../lib/cx.ts';

interface HeldOverProps extends ComponentProps<'div'> {
  /** Whether what it holds still answers an earlier question, such as that for another month. */
  isHeldOver: boolean;
}

/** Dims figures that answer an earlier question, but late, so that a quick answer makes nothing flicker. */
export const HeldOver = ({ isHeldOver, className, ...props }: HeldOverProps) => (
  <div
    aria-busy={isHeldOver}
    className={cx('transition-opacity', isHeldOver && 'opacity-60 delay-100', className)}
    {...props}
  />
);
