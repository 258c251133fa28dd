import { Tabs as TabsPrimitive } from '@base-ui/react/tabs';
import { cva, type VariantProps } from 'class-variance-authority';
import { createContext, use } from 'react';
import { cx } from '../../lib/cx.ts';
import type { StyledProps } from '../../lib/styled-props.ts';

export function Tabs({
  orientation = 'horizontal',
  className,
  ...props
}: StyledProps<typeof TabsPrimitive.Root>) {
  return (
    <TabsPrimitive.Root
      data-slot="tabs"
      data-orientation={orientation}
      orientation={orientation}
      {...props}
      className={cx('flex gap-2', orientation === 'horizontal' && 'flex-col', className)}
    />
  );
}

const tabsListVariants = cva(
  'figures inline-flex h-fit w-fit max-w-full flex-wrap text-muted-foreground data-[orientation=vertical]:flex-col',
  {
    variants: { variant: { default: 'squircle bg-muted p-0.5 dark:bg-black/25', line: 'gap-1' } },
    defaultVariants: { variant: 'default' },
  },
);

const tabsTriggerVariants = cva(
  [
    'squircle focus-ring icons relative inline-flex flex-1 items-center justify-center gap-1.5 font-medium whitespace-nowrap',
    'transition-colors duration-100 hover:text-foreground focus-visible:z-10 data-active:text-foreground',
    'data-[orientation=vertical]:flex-none data-[orientation=vertical]:justify-start',
    'disabled:pointer-events-none disabled:opacity-50 aria-disabled:pointer-events-none aria-disabled:opacity-50',
  ],
  {
    variants: {
      variant: {
        default: 'data-active:bg-card data-active:shadow-quiet dark:data-active:bg-secondary',
        line: [
          'after:absolute after:bg-foreground after:opacity-0 after:transition-opacity data-active:after:opacity-100',
          'data-[orientation=horizontal]:after:inset-x-0 data-[orientation=horizontal]:after:-bottom-1.25 data-[orientation=horizontal]:after:h-0.5',
          'data-[orientation=vertical]:after:inset-y-0 data-[orientation=vertical]:after:-right-1 data-[orientation=vertical]:after:w-0.5',
        ],
      },
      size: { default: 'h-8 px-3 text-sm', sm: 'h-7 min-w-8 px-2.5 text-xs' },
    },
    defaultVariants: { variant: 'default', size: 'default' },
  },
);

type TabsLook = VariantProps<typeof tabsTriggerVariants>;

// The tabs get their look through this context. A selector on the list would overrule a tab's own classes.
const TabsLookContext = createContext<TabsLook>({});

/** Size `sm` is for the switches of a chart, beside a card's title. */
export function TabsList({
  variant = 'default',
  size,
  className,
  ...props
}: StyledProps<typeof TabsPrimitive.List> & TabsLook) {
  return (
    <TabsLookContext value={{ variant, size }}>
      <TabsPrimitive.List
        data-slot="tabs-list"
        data-variant={variant}
        {...props}
        className={cx(tabsListVariants({ variant }), className)}
      />
    </TabsLookContext>
  );
}

export function TabsTrigger({ className, ...props }: StyledProps<typeof TabsPrimitive.Tab>) {
  const look = use(TabsLookContext);
  return (
    <TabsPrimitive.Tab
      data-slot="tabs-trigger"
      {...props}
      className={cx(tabsTriggerVariants(look), className)}
    />
  );
}

/**
 * The Tab key skips the panel and goes on to the controls in it: the panel shows no focus ring, so nobody would
 * see where the keyboard is.
 */
export function TabsContent({ className, ...props }: StyledProps<typeof TabsPrimitive.Panel>) {
  return (
    <TabsPrimitive.Panel
      data-slot="tabs-content"
      tabIndex={-1}
      {...props}
      className={cx('min-w-0 flex-1 text-sm outline-none', className)}
    />
  );
}
