import type { ComponentProps } from 'react';
import { cx } from '../../lib/cx.ts';

export function Label({ className, ...props }: ComponentProps<'label'>) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the caller names the control
    <label
      data-slot="label"
      className={cx(
        'flex items-center gap-2 text-sm leading-none font-medium select-none',
        'in-data-[disabled=true]:pointer-events-none in-data-[disabled=true]:opacity-50',
        'peer-data-disabled:cursor-not-allowed peer-data-disabled:opacity-50',
        className,
      )}
      {...props}
    />
  );
}
