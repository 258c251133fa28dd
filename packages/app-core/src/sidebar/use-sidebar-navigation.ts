import { allNavItems, gateSidebarNav, type NavGateOptions } from '@orvelle/config/command-palette.ts';
import type { NavItem, SidebarConfig } from '@orvelle/config/nav-item.ts';
import { useMemo } from 'react';

interface SidebarNavigationInput<Icon> extends Pick<SidebarConfig<Icon>, 'categories' | 'navSecondary'> {
  items: readonly NavItem<Icon>[];
  gates: Omit<NavGateOptions, 'isFeatureEnabled'> & { requires: NavGateOptions['isFeatureEnabled'] };
}

/** What one viewer sees of a sidebar. */
export function useSidebarNavigation<Icon>({
  items,
  categories,
  navSecondary,
  gates,
}: SidebarNavigationInput<Icon>) {
  const { requires, userRole, orgRole, roleGating } = gates;
  return useMemo(() => {
    const gated = gateSidebarNav(
      { navMain: items, categories, navSecondary },
      { isFeatureEnabled: requires, userRole, orgRole, roleGating },
    );
    return { ...gated, visibleItems: allNavItems(gated) };
  }, [items, categories, navSecondary, requires, userRole, orgRole, roleGating]);
}
