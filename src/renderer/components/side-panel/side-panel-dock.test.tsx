import { pageStorage } from '@orvelle/app-core/lib/page-storage.ts';
import { SUPPORT_WIDGET_OFFSET_PROPERTY } from '@orvelle/ui/lib/support-widget-offset.ts';
import { Outlet } from '@tanstack/react-router';
import { act, cleanup, fireEvent, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { MessageCircle, SquareTerminal } from 'lucide-react';
import { afterEach, expect, it, vi } from 'vitest';
import { TerminalScreen } from '../../screens/terminal/terminal-screen.tsx';
import { renderRoutes } from '../../test-routes.tsx';
import { SidePanelDock } from './side-panel-dock.tsx';
import type { SidePanelDef } from './side-panels.ts';

const TABS: SidePanelDef[] = [
  {
    id: 'chat',
    label: 'chat.sidebar_title',
    icon: MessageCircle,
    render: () => <input aria-label="Message" />,
  },
  {
    id: 'terminal',
    label: 'terminal.sidebar_title',
    icon: SquareTerminal,
    render: () => <input aria-label="Command" />,
  },
];

afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
  for (const name of ['open', 'width', 'tab']) pageStorage.removeItem(`side_panel_${name}`);
});

function dock({ at = '/dashboard', panels = TABS, windowWidth = 1280, stored = {} }) {
  for (const [name, value] of Object.entries<string>(stored))
    pageStorage.setItem(`side_panel_${name}`, value);
  resize(windowWidth);
  const frame = () => (
    <>
      <Outlet />
      <SidePanelDock panels={panels} />
    </>
  );
  return renderRoutes(at, { frame, screens: { '/terminal': TerminalScreen } });
}

function resize(width: number) {
  vi.stubGlobal('innerWidth', width);
  act(() => void window.dispatchEvent(new Event('resize')));
}

const panel = () => screen.queryByRole('complementary');
const press = (name: string) => userEvent.click(screen.getByRole('button', { name }));
const supportOffset = () => document.documentElement.style.getPropertyValue(SUPPORT_WIDGET_OFFSET_PROPERTY);

it.each([
  ['900', 1280, '720px'],
  ['100', 1280, '320px'],
  ['450.6', 1280, '451px'],
  ['abc', 1280, '420px'],
  ['420', 650, '350px'],
  ['420', 600, '320px'],
])('a stored width of %s opens in a window of %i at %s', async (width, windowWidth, shown) => {
  await dock({ windowWidth, stored: { open: 'true', width } });
  expect(panel()?.style.width).toBe(shown);
});

it('grows back with the window, and keeps the support launcher clear of it', async () => {
  await dock({ windowWidth: 600, stored: { open: 'true' } });
  expect(supportOffset()).toBe('180px');
  resize(1000);
  expect([panel()?.style.width, supportOffset()]).toEqual(['420px', '420px']);
  await press('Close chat');
  expect(supportOffset()).toBe('');
});

it.each(['pointerUp', 'pointerCancel'] as const)(
  'follows a drag, and stores the width at %s',
  async (end) => {
    await dock({ stored: { open: 'true' } });
    const edge = screen.getByRole('separator', { name: 'Resize chat' });
    fireEvent.pointerDown(edge, { clientX: 860 });
    fireEvent.pointerMove(edge, { clientX: 810 });
    expect([panel()?.style.width, pageStorage.getItem('side_panel_width')]).toEqual(['470px', null]);

    fireEvent[end](edge);
    fireEvent.pointerMove(edge, { clientX: 700 });
    expect([panel()?.style.width, pageStorage.getItem('side_panel_width')]).toEqual(['470px', '470']);
  },
);

it('starts closed, and loses nothing of a tab that is left or closed', async () => {
  await dock({ stored: { tab: 'retired' } });
  expect(panel()).toBeNull();
  await press('Open panel');
  await userEvent.type(screen.getByRole('textbox', { name: 'Message' }), 'half a thought');

  await press('Terminal');
  expect(screen.queryByRole('textbox', { name: 'Message' })).toBeNull();
  expect(pageStorage.getItem('side_panel_tab')).toBe('terminal');
  await press('Close chat');
  await press('Open panel');
  await press('Chat');
  expect(screen.getByRole<HTMLInputElement>('textbox').value).toBe('half a thought');
});

it('keeps the keyboard’s place through opening and closing', async () => {
  await dock({ stored: { tab: 'terminal' } });
  await press('Open panel');
  expect(document.activeElement?.textContent).toBe('Terminal');
  await press('Close chat');
  expect(document.activeElement?.getAttribute('aria-label')).toBe('Open panel');
});

it('yields to the chat page, stays closed after it, and leaves it to open', async () => {
  const { router, go } = await dock({ stored: { open: 'true' } });
  await go('/chat');
  await go('/holdings');
  expect([panel(), pageStorage.getItem('side_panel_open')]).toEqual([null, 'false']);

  await go('/chat');
  await press('Open panel');
  await waitFor(() => expect(panel()).not.toBeNull());
  expect(router.state.location.pathname).toBe('/dashboard');
});

it('opens on the terminal for a link to it', async () => {
  const { router } = await dock({ at: '/terminal' });
  await screen.findByRole('textbox', { name: 'Command' });
  await waitFor(() => expect(router.state.location.pathname).toBe('/dashboard'));
});

it('is not there without tabs, whatever was stored', async () => {
  await dock({ panels: [], stored: { open: 'true' } });
  expect([panel(), screen.queryByRole('button'), supportOffset()]).toEqual([null, null, '']);
});
