import { useRender } from '@base-ui/react/use-render';
import { cva, type VariantProps } from 'class-variance-authority';
import type { ComponentProps } from 'react';
import { cx } from '../../lib/cx.ts';
import { useSidebar } from './sidebar-provider.tsx';
import { Tooltip, TooltipContent, type TooltipContentProps, TooltipTrigger } from './tooltip.tsx';

export function SidebarMenu({ className, ...props }: ComponentProps<'ul'>) {
  return (
    <ul
      data-slot="sidebar-menu"
      data-sidebar="menu"
      {...props}
      className={cx('flex w-full min-w-0 flex-col gap-1 short:gap-0.5', className)}
    />
  );
}

export function SidebarMenuItem({ className, ...props }: ComponentProps<'li'>) {
  return (
    <li
      data-slot="sidebar-menu-item"
      data-sidebar="menu-item"
      {...props}
      className={cx('relative', className)}
    />
  );
}

const ENTRY_CLASS = [
  'squircle focus-ring icons flex w-full min-w-0 items-center gap-2.5 px-2.5 text-left whitespace-nowrap select-none',
  'transition-colors duration-100 hover:bg-sidebar-accent/60 active:bg-sidebar-accent [&>span:last-of-type]:truncate',
  'disabled:pointer-events-none disabled:opacity-50 aria-disabled:pointer-events-none aria-disabled:opacity-50',
];

const sidebarMenuButtonVariants = cva(
  [
    ENTRY_CLASS,
    'relative font-medium popup-open:bg-sidebar-accent/60',
    'data-active:bg-sidebar-accent data-active:text-sidebar-accent-foreground',
    'data-active:[&>svg:first-child]:fill-current/22',
    // The green tab at the sidebar's edge.
    'before:absolute before:inset-y-2 before:-left-2 before:hidden before:w-[3px] before:rounded-r-full before:bg-primary',
    'data-active:before:block rail:size-8 rail:overflow-hidden rail:data-active:before:hidden',
  ],
  {
    variants: {
      variant: { default: '', outline: 'bg-background ring-1 ring-sidebar-border hover:ring-sidebar-accent' },
      size: {
        default: 'h-(--entry-height) text-nav [--entry-height:2.25rem] short:[--entry-height:2rem] rail:px-2',
        sm: 'h-7 text-xs rail:px-2',
        lg: 'h-12 px-2 text-sm rail:px-0',
      },
    },
    defaultVariants: { variant: 'default', size: 'default' },
  },
);

type SidebarMenuButtonProps = useRender.ComponentProps<'button'> &
  VariantProps<typeof sidebarMenuButtonVariants> & {
    isActive?: boolean;
    /** Shown only while the sidebar is folded to its icons, which hides the label. */
    tooltip?: string | TooltipContentProps;
  };

export function SidebarMenuButton({
  render,
  isActive = false,
  variant,
  size = 'default',
  tooltip,
  className,
  ...props
}: SidebarMenuButtonProps) {
  const { state, isMobile } = useSidebar();
  const entry = useRender({
    defaultTagName: 'button',
    render,
    state: { slot: 'sidebar-menu-button', sidebar: 'menu-button', size, active: isActive },
    props: { ...props, className: cx(sidebarMenuButtonVariants({ variant, size }), className) },
  });
  if (!tooltip) return entry;
  const content: TooltipContentProps = {
    side: 'right',
    hidden: state !== 'collapsed' || isMobile,
    ...(typeof tooltip === 'string' ? { children: tooltip } : tooltip),
  };
  return (
    // A tooltip that is open but hidden would take the Escape that is meant for the sheet around the sidebar.
    <Tooltip disabled={content.hidden}>
      <TooltipTrigger render={entry} />
      <TooltipContent {...content} />
    </Tooltip>
  );
}

export function SidebarMenuSub({ className, ...props }: ComponentProps<'ul'>) {
  return (
    <ul
      data-slot="sidebar-menu-sub"
      data-sidebar="menu-sub"
      {...props}
      className={cx(
        'ml-4.25 flex min-w-0 flex-col gap-0.5 border-l border-sidebar-border py-1 pl-2 rail:hidden',
        className,
      )}
    />
  );
}

export function SidebarMenuSubItem({ className, ...props }: ComponentProps<'li'>) {
  return (
    <li
      data-slot="sidebar-menu-sub-item"
      data-sidebar="menu-sub-item"
      {...props}
      className={cx('relative', className)}
    />
  );
}

export function SidebarMenuSubButton({
  render,
  size = 'md',
  isActive = false,
  className,
  ...props
}: useRender.ComponentProps<'a'> & { size?: 'md' | 'sm'; isActive?: boolean }) {
  return useRender({
    defaultTagName: 'a',
    render,
    state: { slot: 'sidebar-menu-sub-button', sidebar: 'menu-sub-button', size, active: isActive },
    props: {
      ...props,
      className: cx(
        ENTRY_CLASS,
        'h-7 data-active:font-medium data-active:text-primary rail:hidden',
        size === 'sm' ? 'text-xs' : 'text-nav',
        className,
      ),
    },
  });
}
