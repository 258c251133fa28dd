import type { NavGroup } from '@orvelle/config/nav-item.ts';
import type { LucideIcon } from 'lucide-react';
import { SidebarMenu, SidebarMenuButton, SidebarMenuItem } from '../../ui/sidebar-menu.tsx';
import { SidebarGroup, SidebarGroupLabel } from '../../ui/sidebar-sections.tsx';
import { NavGroupRow, type NavRowProps } from './nav-group-row.tsx';
import { linkProps, NavLabel } from './nav-link.tsx';
import type { NavEntry, NavSeams } from './nav-seams.ts';

interface NavMainProps extends NavSeams {
  items: readonly NavEntry[];
  label?: string;
  groupScope?: string;
  /** The bare list, for a place that brings its own padding. */
  flat?: boolean;
}

export function NavMain({ label, groupScope = label ?? 'navMain', flat, ...list }: NavMainProps) {
  const menu = <NavItems {...list} groupScope={groupScope} />;
  if (flat) return menu;
  return (
    <SidebarGroup>
      {label && <SidebarGroupLabel>{label}</SidebarGroupLabel>}
      {menu}
    </SidebarGroup>
  );
}

interface NavCategoryProps extends NavSeams {
  category: NavGroup<LucideIcon>;
  tooltip?: boolean;
}

export function NavCategory({ category, tooltip = false, ...seams }: NavCategoryProps) {
  return (
    <SidebarGroup>
      {category.heading !== false && (
        <SidebarGroupLabel>{seams.resolveTitle(category.title)}</SidebarGroupLabel>
      )}
      <NavItems items={category.items} tooltip={tooltip} groupScope={category.title} {...seams} />
    </SidebarGroup>
  );
}

interface NavItemsProps extends NavSeams {
  items: readonly NavEntry[];
  tooltip?: boolean;
  groupScope?: string;
}

function NavItems({ items, tooltip = true, ...row }: NavItemsProps) {
  return (
    <SidebarMenu>
      {items.map((item) => (
        <NavRow key={item.title} item={item} tooltip={tooltip} {...row} />
      ))}
    </SidebarMenu>
  );
}

function NavRow(props: NavRowProps) {
  const { item, tooltip, resolveTitle, isActive } = props;
  if (item.items?.length) return <NavGroupRow {...props} />;
  if (!item.url) return null;
  return (
    <SidebarMenuItem>
      <SidebarMenuButton
        {...linkProps(item, item.url, props)}
        isActive={isActive(item)}
        tooltip={tooltip ? resolveTitle(item.title) : undefined}
      >
        <NavLabel item={item} resolveTitle={resolveTitle} />
      </SidebarMenuButton>
    </SidebarMenuItem>
  );
}
