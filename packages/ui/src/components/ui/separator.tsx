import { Separator as SeparatorPrimitive } from '@base-ui/react/separator';
import { cx } from '../../lib/cx.ts';
import type { StyledProps } from '../../lib/styled-props.ts';

export function Separator({
  orientation = 'horizontal',
  className,
  ...props
}: StyledProps<typeof SeparatorPrimitive>) {
  return (
    <SeparatorPrimitive
      data-slot="separator"
      orientation={orientation}
      {...props}
      className={cx(
        'shrink-0 bg-border',
        orientation === 'horizontal' ? 'h-px w-full' : 'h-full w-px',
        className,
      )}
    />
  );
}
