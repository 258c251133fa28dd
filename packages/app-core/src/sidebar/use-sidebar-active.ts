import { type NavMatchEntry, scoreNavMatch } from '@orvelle/config/nav-active.ts';
import { useMemo } from 'react';

const competes = (item: NavMatchEntry) =>
  item.active === undefined && !item.external && item.match !== 'exact';

/** Of entries whose prefixes overlap only the deepest is lit, and equals are lit together. */
export function sidebarActive(pathname: string, allItems: readonly NavMatchEntry[]) {
  const longest = Math.max(0, ...allItems.filter(competes).map((item) => scoreNavMatch(item, pathname)));
  return (item: NavMatchEntry) =>
    item.active ?? scoreNavMatch(item, pathname) >= (competes(item) ? longest : 0);
}

export const useSidebarActive = (pathname: string, allItems: readonly NavMatchEntry[]) =>
  useMemo(() => sidebarActive(pathname, allItems), [pathname, allItems]);
