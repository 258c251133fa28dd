import { Menu } from '@base-ui/react/menu';
import { Check } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cx } from '../../lib/cx.ts';
import type { StyledProps } from '../../lib/styled-props.ts';
import {
  MENU_CHECK_CLASS,
  MENU_HEADING_CLASS,
  MENU_ROW_CLASS,
  type Placement,
  POPUP_CLASS,
} from './popup.ts';

/** Lines the text up with that of rows that carry an icon. */
type Inset = { inset?: boolean };

export function DropdownMenu(props: Menu.Root.Props) {
  return <Menu.Root data-slot="dropdown-menu" {...props} />;
}

/** The trigger has no look of its own: give it a `Button` as `render`. */
export function DropdownMenuTrigger({ className, ...props }: StyledProps<typeof Menu.Trigger>) {
  return (
    <Menu.Trigger data-slot="dropdown-menu-trigger" {...props} className={cx('cursor-pointer', className)} />
  );
}

export function DropdownMenuContent({
  side = 'bottom',
  sideOffset = 4,
  align = 'start',
  alignOffset = 0,
  className,
  ...props
}: StyledProps<typeof Menu.Popup> & Placement) {
  return (
    <Menu.Portal>
      <Menu.Positioner {...{ side, sideOffset, align, alignOffset }} className="isolate z-70 outline-none">
        <Menu.Popup
          data-slot="dropdown-menu-content"
          {...props}
          className={cx(
            POPUP_CLASS,
            'max-h-(--available-height) min-w-[max(8rem,var(--anchor-width))] scroll-py-1 overflow-x-hidden overflow-y-auto p-1',
            className,
          )}
        />
      </Menu.Positioner>
    </Menu.Portal>
  );
}

export function DropdownMenuGroup(props: Menu.Group.Props) {
  return <Menu.Group data-slot="dropdown-menu-group" {...props} />;
}

/**
 * Titles a group or a whole menu. The group label of Base UI can't do the latter, because
 * it fails outside a group.
 */
export function DropdownMenuLabel({ inset, className, ...props }: ComponentProps<'div'> & Inset) {
  return (
    <div
      role="presentation"
      data-slot="dropdown-menu-label"
      data-inset={inset || undefined}
      {...props}
      className={cx(MENU_HEADING_CLASS, inset && 'pl-9', className)}
    />
  );
}

export function DropdownMenuItem({
  variant = 'default',
  inset,
  className,
  ...props
}: StyledProps<typeof Menu.Item> & Inset & { variant?: 'default' | 'destructive' }) {
  return (
    <Menu.Item
      data-slot="dropdown-menu-item"
      data-variant={variant}
      data-inset={inset || undefined}
      {...props}
      className={cx(MENU_ROW_CLASS, 'cursor-pointer', inset && 'pl-9', className)}
    />
  );
}

export function DropdownMenuCheckboxItem({
  inset,
  className,
  children,
  ...props
}: StyledProps<typeof Menu.CheckboxItem> & Inset) {
  return (
    <Menu.CheckboxItem
      data-slot="dropdown-menu-checkbox-item"
      data-inset={inset || undefined}
      {...props}
      className={cx(MENU_ROW_CLASS, 'pr-9', inset && 'pl-9', className)}
    >
      {children}
      <span data-slot="dropdown-menu-checkbox-item-indicator" className={MENU_CHECK_CLASS}>
        <Menu.CheckboxItemIndicator>
          <Check className="text-primary" />
        </Menu.CheckboxItemIndicator>
      </span>
    </Menu.CheckboxItem>
  );
}

export function DropdownMenuSeparator({ className, ...props }: StyledProps<typeof Menu.Separator>) {
  return (
    <Menu.Separator
      data-slot="dropdown-menu-separator"
      {...props}
      className={cx('-mx-1 my-1 h-px bg-border', className)}
    />
  );
}
