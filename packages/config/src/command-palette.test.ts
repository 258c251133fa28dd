import { describe, expect, it } from 'vitest';
import { bankNavAccess } from './bank-access.ts';
import { allNavItems, gateSidebarNav, type NavGateOptions } from './command-palette.ts';
import type { SidebarConfig } from './nav-item.ts';
import { type SettingsTabsInput, settingsTabIds } from './settings-tabs.ts';
import { type BanksConfig, wealthConfig } from './wealth.ts';

describe('the gate of a sidebar', () => {
  const sidebar: SidebarConfig = {
    navMain: [
      { title: 'home', roles: [] },
      { title: 'chat', requires: ['agents', 'ai'] },
      {
        title: 'team',
        items: [
          { title: 'activity', orgRoles: ['owner'] },
          { title: 'keys', requires: ['apiKeys'] },
        ],
      },
    ],
    categories: [
      { title: 'admin', roles: ['admin'], items: [{ title: 'users' }] },
      { title: 'work', items: [{ title: 'projects', requires: ['projects'] }] },
      { title: 'money', requires: ['credits'], items: [{ title: 'balance' }] },
    ],
    navSecondary: [{ title: 'audit', roles: ['admin'], orgRoles: ['owner'] }],
  };

  it.each<[string, Partial<NavGateOptions> & { on?: string[] }, string]>([
    ['unknown roles hide what asks for one, and a parent goes with its children', {}, 'home'],
    ['one flag of two is not enough', { on: ['agents'] }, 'home'],
    ['both flags are', { on: ['agents', 'ai'] }, 'home chat'],
    ['a parent keeps the child that passes', { on: ['apiKeys'] }, 'home team keys'],
    ['an owner', { userRole: 'user', orgRole: 'owner' }, 'home team activity'],
    ['an admin', { userRole: 'admin', orgRole: 'member' }, 'home users'],
    [
      'an entry may ask for both roles',
      { userRole: 'admin', orgRole: 'owner' },
      'home team activity users audit',
    ],
    ['without role gating the flags still hold', { roleGating: false }, 'home team activity users audit'],
    ['a category has flags of its own', { on: ['credits', 'projects'] }, 'home projects balance'],
  ])('%s', (_case, { on = [], ...viewer }, titles) => {
    const before = JSON.stringify(sidebar);
    const gated = gateSidebarNav(sidebar, { ...viewer, isFeatureEnabled: (flag) => on.includes(flag) });

    expect(allNavItems(gated).map(({ title }) => title)).toEqual(titles.split(' '));
    expect(gated.categories.filter(({ items }) => items.length === 0)).toEqual([]);
    expect(JSON.stringify(sidebar)).toBe(before);
  });
});

const everything = { hasDesktopTasks: true, mcpEnabled: true, aiEnabled: true, apiKeysEnabled: true };

it.each<[SettingsTabsInput | undefined, string]>([
  [undefined, 'general'],
  [everything, 'general developers'],
  [{ agentsEnabled: true }, 'general models'],
  [{ agentsEnabled: true, aiEnabled: true }, 'general models integrations'],
  [{ ...everything, agentsEnabled: true }, 'general models tasks mcp integrations developers'],
])('the settings tabs of %j are %s', (input, tabs) => {
  expect(settingsTabIds(input)).toEqual(tabs.split(' '));
});

describe('Spending, as far as the build can tell', () => {
  const { stripe } = wealthConfig.banks.providers;
  const provider = { ...stripe, enabled: true, allowBringYourOwn: false };
  const listed: BanksConfig = {
    enabled: true,
    allowlistEmails: [' Nora@Example.org'],
    providers: { stripe: provider, enablebanking: provider },
  };
  const withProvider = (enablebanking: typeof stripe) => ({
    ...listed,
    providers: { stripe: { ...provider, enabled: false }, enablebanking },
  });

  it.each<[string, BanksConfig, string | undefined, boolean]>([
    ['a listed address in another case', listed, 'nora@example.ORG ', true],
    ['an unlisted address', listed, 'emil@example.org', false],
    ['no list, nobody known', { ...listed, allowlistEmails: null }, undefined, true],
    ['banks off', { ...listed, enabled: false }, 'nora@example.org', false],
    ['no provider on', withProvider({ ...provider, enabled: false }), 'nora@example.org', false],
    [
      'an own app, unlisted',
      withProvider({ ...provider, allowBringYourOwn: true }),
      'emil@example.org',
      true,
    ],
    ['an own app, nobody known', withProvider({ ...provider, allowBringYourOwn: true }), undefined, false],
  ])('%s', (_case, banks, email, isOffered) => {
    expect(bankNavAccess(email, banks)).toBe(isOffered);
  });
});
