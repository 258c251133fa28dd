import { Switch as Primitive } from '@base-ui/react/switch';
import { cx } from '../../lib/cx.ts';
import type { StyledProps } from '../../lib/styled-props.ts';
import { WIDE_CLICK_AREA } from './field-surface.ts';

const sizes = {
  default: { track: 'h-[1.15rem] w-8 px-[0.075rem]', thumb: 'size-4 data-checked:translate-x-[0.85rem]' },
  sm: { track: 'h-3.5 w-6 px-px', thumb: 'size-3 data-checked:translate-x-2.5' },
};

type SwitchProps = Omit<StyledProps<typeof Primitive.Root>, 'children'> & { size?: keyof typeof sizes };

export function Switch({ className, size = 'default', ...props }: SwitchProps) {
  return (
    <Primitive.Root
      data-slot="switch"
      data-size={size}
      className={cx(
        WIDE_CLICK_AREA,
        'peer focus-ring inline-flex shrink-0 items-center rounded-full bg-input transition-colors duration-150 data-checked:bg-primary',
        'aria-invalid:ring-2 aria-invalid:ring-destructive data-disabled:cursor-not-allowed data-disabled:opacity-50',
        sizes[size].track,
        className,
      )}
      {...props}
    >
      <Primitive.Thumb
        data-slot="switch-thumb"
        className={cx(
          'rounded-full bg-white shadow-sm transition-transform duration-150 dark:data-checked:bg-primary-foreground',
          sizes[size].thumb,
        )}
      />
    </Primitive.Root>
  );
}
