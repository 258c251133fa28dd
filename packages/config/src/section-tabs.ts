import type { NavDestination } from './nav-destination.ts';

export interface SectionTab extends NavDestination {
  /** Platform roles, of which the viewer's must be one. */
  readonly roles?: readonly ('user' | 'admin')[];
}

export type TabbedSection = 'admin';

export const sectionTabsConfig: Readonly<Record<TabbedSection, readonly SectionTab[]>> = {
  admin: [
    { title: 'sidebar.admin_overview', url: '/admin', match: 'exact', requires: ['credits'] },
    { title: 'sidebar.users', url: '/admin/users' },
    { title: 'sidebar.organizations', url: '/admin/organizations', requires: ['multiTenant'] },
    { title: 'sidebar.audit_logs', url: '/admin/audit-logs' },
    { title: 'sidebar.billing_logs', url: '/admin/billing-logs' },
    { title: 'sidebar.api_keys', url: '/admin/api-keys', requires: ['apiKeys'] },
    { title: 'sidebar.announcements', url: '/admin/announcements' },
    { title: 'sidebar.email_analytics', url: '/admin/emails' },
    { title: 'sidebar.feedback', url: '/admin/feedback', requires: ['feedback'] },
  ],
};
