import type { SidebarConfig } from '@orvelle/config/nav-item.ts';
import { cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import type { NavigationSeam } from '../seams/seam-types.ts';
import { withSeams } from '../seams/test-seams.tsx';
import {
  buildCommandValue,
  orderRecentSessions,
  type PaletteCommand,
  type PaletteIcon,
  paletteSections,
} from './palette-commands.ts';
import { type PaletteModelInput, usePaletteModel } from './use-palette-model.ts';

afterEach(cleanup);

const entry = (url: string) => ({ title: `title${url}`, url });

const sidebar: SidebarConfig<PaletteIcon> = {
  navMain: [
    entry('/z'),
    { title: 'group', items: [entry('/nested'), { ...entry('/chat'), requires: ['agents'] }] },
  ],
  categories: [{ title: 'admin', roles: ['admin'], items: [entry('/admin')] }],
  navSecondary: [entry('/settings')],
};
const extraNav = [
  entry('/settings'),
  entry('/a'),
  entry('/a'),
  { ...entry('/owner'), orgRoles: ['owner'] as const },
];

it.each<[PaletteModelInput['gates'], string]>([
  [{ requires: () => false }, '/z /nested /settings /a'],
  [{ requires: () => true, userRole: 'user', orgRole: 'owner' }, '/z /nested /chat /settings /a /owner'],
  [{ requires: () => false, userRole: 'admin' }, '/z /nested /admin /settings /a'],
  [{ requires: () => false, roleGating: false }, '/z /nested /admin /settings /a /owner'],
])('behind the gates %j the palette leads to %s', (gates, addresses) => {
  const push = vi.fn();
  const wrapper = withSeams({ navigation: { push } as unknown as NavigationSeam });
  const { result, rerender } = renderHook(
    () => usePaletteModel({ sidebar, extraNav, gates: { ...gates }, resolveTitle: String }),
    { wrapper },
  );
  const commands = result.current;
  for (const command of paletteSections(commands).flatMap((section) => section.commands)) command.run();
  expect(push.mock.calls.join(' ')).toBe(addresses);
  rerender();
  expect(result.current).toBe(commands);
});

it('sorts a section by order, then by label', () => {
  const action = (label: string, order?: number): PaletteCommand => ({
    id: label,
    group: 'actions',
    label,
    value: label,
    order,
    run() {},
  });
  const sections = paletteSections([action('A', 1), action('z'), action('Ä', 0), action('y', -1)]);
  expect(
    sections.map(({ headingKey, commands }) => [headingKey, commands.map(({ label }) => label).join('')]),
  ).toEqual([
    ['palette.nav_group', ''],
    ['palette.actions_group', 'yÄzA'],
    ['palette.recent_chats_group', ''],
  ]);
});

it('builds a search value without blanks or capitals', () => {
  expect(buildCommandValue({ id: ' /Home ', label: 'Start page', keywords: [' ', 'Main'] })).toBe(
    '/home start page main',
  );
});

it.each([
  [{ activeId: '8' }, '97654321'],
  [{ limit: 2 }, '98'],
  [{ limit: -1 }, ''],
])('recent conversations with %j are %j', (options, ids) => {
  const sessions = Object.freeze([...'3091827465'].map((id) => ({ id, updatedAt: Number(id) })));
  expect(
    orderRecentSessions(sessions, options)
      .map(({ id }) => id)
      .join(''),
  ).toBe(ids);
});
