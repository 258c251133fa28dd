import { expect, it } from 'vitest';
import {
  activeSettingsNavItem,
  paletteSettingsNavItems,
  type SettingsNavGateInput,
  type SettingsSurface,
  settingsNavGate,
  visibleSettingsNavGroups,
} from './settings-nav.ts';

const railOf = (input: Partial<SettingsNavGateInput>, surface: SettingsSurface = 'desktop') =>
  visibleSettingsNavGroups(
    surface,
    settingsNavGate({ canNavigate: () => true, isFeatureEnabled: () => true, orgRole: 'owner', ...input }),
  );
const idsOf = (...args: Parameters<typeof railOf>) =>
  railOf(...args).flatMap(({ items }) => items.map(({ id }) => id));

it('shows each shell only what it routes', () => {
  const [desktop, web] = [idsOf({}), idsOf({}, 'web')];
  expect(desktop.filter((id) => !web.includes(id))).toEqual(['general', 'tasks']);
  expect(web.filter((id) => !desktop.includes(id))).toEqual(['notifications']);
});

it.each<[string, Partial<SettingsNavGateInput>, string[]]>([
  ['an editor', { orgRole: 'admin' }, ['organization-activity']],
  ['a shell without the route', { canNavigate: (url) => url !== '/settings/mcp' }, ['mcp']],
  [
    'a single tenant',
    { isFeatureEnabled: (flag) => flag !== 'multiTenant' },
    ['organization', 'organization-activity'],
  ],
])('hides items from %s', (_, input, hidden) => {
  expect(idsOf({}).filter((id) => !idsOf(input).includes(id))).toEqual(hidden);
});

it('drops a group that is left empty', () => {
  expect(railOf({ isFeatureEnabled: () => false }).map(({ id }) => id)).toEqual(['main', 'account']);
});

it.each([
  ['desktop', '/settings', 'general'],
  ['web', '/settings', undefined],
  ['desktop', '/settings/billing/history', 'billing'],
  ['desktop', '/settings/organization-activity', 'organization-activity'],
  ['desktop', '/settings/unknown', undefined],
] as const)('on the %s, %s lights %s', (surface, pathname, id) => {
  expect(activeSettingsNavItem(surface, pathname)?.id).toBe(id);
});

it('offers the palette what the gated rail still holds', () => {
  const rail = railOf({ canNavigate: (url) => !/billing|project|security/.test(url) });
  expect(paletteSettingsNavItems(rail, { profile: 'face' })).toStrictEqual([
    { title: 'sidebar.profile', url: '/settings/profile', icon: 'face' },
    { title: 'settings_nav.group_organization', url: '/settings/organization' },
  ]);
});
