import type { NavItem } from '@orvelle/config/nav-item.ts';
import type { LucideIcon } from 'lucide-react';
import type { ReactElement, ReactNode } from 'react';

export type NavEntry = NavItem<LucideIcon>;

/** Draws the host's own link. The row lays its look and its state over the element. */
export type RenderLink = (link: { href: string; className?: string; children?: ReactNode }) => ReactElement;

/** What the rows need of their host. */
export interface NavSeams {
  renderLink: RenderLink;
  resolveTitle(key: string): string;
  isActive(item: NavEntry): boolean;
}
