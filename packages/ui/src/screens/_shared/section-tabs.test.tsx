import type { OrgRole, UserRole } from '@orvelle/app-core/auth/roles.ts';
import { englishTranslator } from '@orvelle/app-core/i18n/english-translator.ts';
import { tDynamic } from '@orvelle/app-core/i18n/t-dynamic.ts';
import type { HostSeam, NavigationSeam } from '@orvelle/app-core/seams/seam-types.ts';
import { withSeams } from '@orvelle/app-core/seams/test-seams.tsx';
import { sectionTabsConfig } from '@orvelle/config/section-tabs.ts';
import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { SectionTabs } from './section-tabs.tsx';

afterEach(cleanup);

function draw(pathname: string, role: UserRole | null = null, orgRole: OrgRole | null = null) {
  const wrapper = withSeams({
    link: { Link: (props) => <a {...props} /> },
    host: { useRole: () => role, useOrgRole: () => orgRole } as HostSeam,
    navigation: {
      usePathname: () => pathname,
      canNavigate: (href) => href !== '/unrouted',
    } as NavigationSeam,
  });
  const resolveTitle = (key: string) => (key.includes('.') ? tDynamic(englishTranslator, key) : key);
  render(<SectionTabs section="admin" resolveTitle={resolveTitle} />, { wrapper });
}

const labels = (filter?: { current: 'page' }) =>
  screen.getAllByRole('link', filter).map((link) => link.textContent);

it.each([
  ['/admin', 'Overview'],
  ['/admin/users', 'Users'],
  ['/admin/organizations/42', 'Workspaces'],
])('on %s only %s is lit', (pathname, label) => {
  draw(pathname);
  expect(labels()).toHaveLength(9);
  expect(labels({ current: 'page' })).toEqual([label]);
});

it.each([
  [null, null, ['open']],
  ['admin', 'member', ['open', 'operators']],
  ['user', 'owner', ['open', 'owners']],
] as const)('role %s, in the workspace %s, is offered %j', (role, orgRole, offered) => {
  const tabs = vi.spyOn(sectionTabsConfig, 'admin', 'get').mockReturnValue([
    { title: 'open', url: '/open', roles: [], orgRoles: [], requires: ['feedback'] },
    { title: 'unrouted', url: '/unrouted' },
    { title: 'switched off', url: '/projects', requires: ['feedback', 'projects'] },
    { title: 'operators', url: '/operators', roles: ['admin'] },
    { title: 'owners', url: '/owners', orgRoles: ['owner'] },
  ]);
  onTestFinished(() => tabs.mockRestore());
  draw('/open', role, orgRole);
  expect(labels()).toEqual(offered);
});
