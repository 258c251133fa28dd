import { EventEmitter } from 'node:events';
import type { BrowserWindow } from 'electron';
import { expect, it, vi } from 'vitest';
import { watchWindowShortcuts } from './window-shortcuts.ts';

it('installed, keeps the reload key from the menu, and no key from the page', () => {
  const webContents = Object.assign(new EventEmitter(), { setIgnoreMenuShortcuts: vi.fn() });
  watchWindowShortcuts({ webContents } as unknown as BrowserWindow, true);
  const event = { preventDefault: vi.fn() };
  for (const [key, control, meta, isKeptFromMenu] of [
    ['r', true, false, true],
    ['c', true, false, false],
    ['R', false, true, true],
    ['к', true, false, true],
    ['r', false, false, false],
  ] as const) {
    const code = key === 'c' ? 'KeyC' : 'KeyR';
    webContents.emit('before-input-event', event, { type: 'keyDown', key, code, control, meta });
    expect(webContents.setIgnoreMenuShortcuts).toHaveBeenLastCalledWith(isKeptFromMenu);
  }
  expect(event.preventDefault).not.toHaveBeenCalled();
});
