import { fireEvent, screen } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { show } from '../test-view.tsx';
import { SessionSwitcher } from './session-switcher.tsx';

async function openList() {
  const actions = { onSelect: vi.fn(), onNew: vi.fn(), onRename: vi.fn(), onDelete: vi.fn() };
  const sessions = [
    { id: 'old', title: 'Cabin', updatedAt: 1 },
    { id: 'new', title: '', updatedAt: 2, titlePending: true as const },
  ];
  const { user } = show(<SessionSwitcher sessions={sessions} activeId="new" {...actions} />);
  const press = async (name: string) => user.click(await screen.findByRole('button', { name }));
  await press('Conversations: New chat');
  return { ...actions, user, press };
}

it.each([
  [' Hut {Enter}', [['old', 'Hut']]],
  ['Hut{Tab}', [['old', 'Hut']]],
  ['Hut{Escape}', []],
  ['  {Enter}', []],
])('renames by "%s" to %j, and stays open', async (keys, renames) => {
  const { user, press, onRename } = await openList();
  await press('Rename');
  await user.keyboard(keys);
  expect(onRename.mock.calls).toEqual(renames);
  if (!keys.endsWith('{Tab}')) expect(document.activeElement?.textContent).toBe('Cabin');
});

it('lets a title be finished after a look into another window, and keeps it as the window closes', async () => {
  const { user, press, onRename } = await openList();
  await press('Rename');
  await user.keyboard('Hu');
  fireEvent.blur(screen.getByRole('textbox'));
  await user.keyboard('t');
  expect(onRename).not.toHaveBeenCalled();
  fireEvent(window, new Event('beforeunload'));
  expect(onRename.mock.calls).toEqual([['old', 'Hut']]);
});

it('deletes only after a second word', async () => {
  const { user, press, onDelete } = await openList();
  for (const name of ['Delete', 'Cancel', 'Delete']) await press(name);
  await user.keyboard('{Escape}');
  await press('Delete');
  expect(onDelete).not.toHaveBeenCalled();
  await press('Delete');
  expect(onDelete.mock.calls).toEqual([['old']]);
});

it('keeps a conversation when Enter is pressed twice on Delete', async () => {
  const { user, onDelete } = await openList();
  screen.getByRole('button', { name: 'Delete' }).focus();
  await user.keyboard('{Enter}{Enter}');
  expect(onDelete).not.toHaveBeenCalled();
});
