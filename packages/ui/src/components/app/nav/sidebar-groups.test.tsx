import { parseSidebarGroups } from '@orvelle/app-core/sidebar/sidebar-groups-state.ts';
import type { SidebarExpand } from '@orvelle/config/nav-item.ts';
import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { SidebarProvider } from '../../ui/sidebar-provider.tsx';
import { NavCategory, NavMain } from './nav-main.tsx';
import type { NavEntry, NavSeams } from './nav-seams.ts';
import { SidebarGroupsProvider } from './sidebar-groups.tsx';

afterEach(cleanup);

const group = (title: string, more?: Partial<NavEntry>): NavEntry => ({
  title,
  items: [{ title: `${title} page`, url: `/${title}` }, { title: 'no address' }],
  ...more,
});

function draw({ stored = '', at = '/', expand = 'multiple' as SidebarExpand, isRail = false }) {
  const onChange = vi.fn();
  const seams: NavSeams = {
    renderLink: (link) => <a {...link} />,
    resolveTitle: (key) => key,
    isActive: ({ url }) => url === at,
  };
  render(
    <SidebarProvider open={!isRail}>
      <SidebarGroupsProvider
        initialGroups={() => parseSidebarGroups(stored)}
        onChange={onChange}
        expand={expand}
      >
        <NavMain items={[group('a'), group('b', { defaultOpen: true })]} {...seams} />
        <NavCategory category={{ title: 'More', items: [group('c')] }} {...seams} />
      </SidebarGroupsProvider>
    </SidebarProvider>,
  );
  return onChange;
}

const openGroups = () => screen.queryAllByRole('button', { expanded: true }).map((row) => row.textContent);
const press = (name: string) => userEvent.click(screen.getByRole('button', { name }));

it.each([
  ['', '/', ['b']],
  ['{"open":', '/', ['b']],
  ['[]', '/', ['b']],
  ['{"open":["a"],"closed":["a","b"]}', '/', ['a']],
  ['{"open":["a",1],"closed":["b"]}', '/', []],
  ['{"open":[],"closed":["c"]}', '/c', ['b', 'c']],
])('with %j stored, %s starts with %j open, and writes nothing', (stored, at, open) => {
  const onChange = draw({ stored, at });
  expect(openGroups()).toEqual(open);
  expect(onChange).not.toHaveBeenCalled();
});

it('lets the group of the current page be closed, and keeps earlier decisions in what it writes', async () => {
  const onChange = draw({ stored: '{"open":["gone"],"closed":["b"]}', at: '/a' });
  expect(
    screen.getAllByRole('link').map((link) => [link.textContent, link.getAttribute('aria-current')]),
  ).toEqual([['a page', 'page']]);
  await press('a');
  expect(openGroups()).toEqual([]);
  expect(onChange).toHaveBeenLastCalledWith({ open: ['gone'], closed: ['b', 'a'] });
});

it('with "single" closes the others of the same list only', async () => {
  const onChange = draw({ stored: '{"open":["c"],"closed":[]}', expand: 'single' });
  await press('a');
  expect(openGroups()).toEqual(['a', 'c']);
  expect(onChange).toHaveBeenLastCalledWith({ open: ['c', 'a'], closed: ['b'] });
});

it('keeps the pages of a group within reach on the rail, and decides nothing by that', async () => {
  const onChange = draw({ isRail: true });
  await press('a');
  const pages = await screen.findAllByRole('menuitem');
  expect(pages.map((page) => page.getAttribute('href'))).toEqual(['/a']);
  expect(onChange).not.toHaveBeenCalled();
});
