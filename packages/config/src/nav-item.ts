import type { NavMatchEntry } from './nav-active.ts';
import type { NavDestination, NavFeatureFlag } from './nav-destination.ts';

export type NavUserRole = 'user' | 'admin';
export type NavOrgRole = NonNullable<NavDestination['orgRoles']>[number];

/** What entries and categories are both gated by. */
export interface NavAudience {
  /** All of them must be on. */
  requires?: readonly NavFeatureFlag[];
  /** Absent or empty: everyone. */
  roles?: readonly NavUserRole[];
}

/** The icon's type is the host's: configuration draws nothing. */
export interface NavItem<Icon = unknown> extends NavMatchEntry, NavAudience {
  /** A message key, and the entry's identity within one sidebar. */
  title: string;
  icon?: Icon;
  /** Absent or empty: everyone. */
  orgRoles?: readonly NavOrgRole[];
  /** With children the entry is a group that folds, and never leads anywhere itself. */
  items?: readonly NavItem<Icon>[];
  defaultOpen?: boolean;
}

export interface NavGroup<Icon = unknown> extends NavAudience {
  /** A message key. */
  title: string;
  /** False leaves the title undrawn. */
  heading?: boolean;
  items: readonly NavItem<Icon>[];
}

/** With "single", opening a group closes the others of its list. */
export type SidebarExpand = 'single' | 'multiple';

export interface SidebarConfig<Icon = unknown> {
  navMain: readonly NavItem<Icon>[];
  categories: readonly NavGroup<Icon>[];
  /** Drawn in the footer. */
  navSecondary: readonly NavItem<Icon>[];
  expand?: SidebarExpand;
}
