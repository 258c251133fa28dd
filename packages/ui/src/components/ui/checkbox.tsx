import { Checkbox as Primitive } from '@base-ui/react/checkbox';
import { Check, Minus } from 'lucide-react';
import { cx } from '../../lib/cx.ts';
import type { StyledProps } from '../../lib/styled-props.ts';
import { WIDE_CLICK_AREA } from './field-surface.ts';

export type CheckboxProps = Omit<StyledProps<typeof Primitive.Root>, 'children'>;

export function Checkbox({ className, ...props }: CheckboxProps) {
  const Glyph = props.indeterminate ? Minus : Check;
  return (
    <Primitive.Root
      data-slot="checkbox"
      className={cx(
        WIDE_CLICK_AREA,
        'peer focus-ring flex size-4 shrink-0 items-center justify-center rounded border border-input bg-card text-primary-foreground',
        'data-checked:border-primary data-checked:bg-primary data-indeterminate:border-primary data-indeterminate:bg-primary',
        'aria-invalid:data-unchecked:border-destructive dark:data-unchecked:bg-white/3',
        'group-has-disabled/field:opacity-50 data-disabled:cursor-not-allowed data-disabled:opacity-50',
        className,
      )}
      {...props}
    >
      <Primitive.Indicator data-slot="checkbox-indicator">
        <Glyph aria-hidden strokeWidth={3} className="size-3" />
      </Primitive.Indicator>
    </Primitive.Root>
  );
}
