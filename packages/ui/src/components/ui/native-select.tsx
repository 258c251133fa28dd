import { ChevronDown } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cx } from '../../lib/cx.ts';
import { FIELD_SURFACE } from './field-surface.ts';

type NativeSelectProps = ComponentProps<'select'> & { wrapperClassName?: string };

/**
 * For long lists in a form, such as currencies: the operating system draws and searches them.
 * A letter typed at the closed list changes it, so what is sent to the service at once takes a `Select`.
 */
export function NativeSelect({ className, wrapperClassName, ...props }: NativeSelectProps) {
  return (
    <div data-slot="native-select-wrapper" className={cx('relative w-full', wrapperClassName)}>
      <select
        data-slot="native-select"
        className={cx(
          FIELD_SURFACE,
          'peer block h-9 w-full min-w-0 appearance-none truncate pr-9 pl-3',
          '[&_:is(option,optgroup)]:bg-popover [&_:is(option,optgroup)]:text-popover-foreground',
          className,
        )}
        {...props}
      />
      <ChevronDown
        aria-hidden
        strokeWidth={1.75}
        className="pointer-events-none absolute top-1/2 right-3 size-4 -translate-y-1/2 text-muted-foreground peer-disabled:opacity-50"
      />
    </div>
  );
}
