// What a unit test of the host gets when it imports Electron: working parts, and no browser.
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { app, Menu, nativeImage, safeStorage, screen } from 'electron';
import { afterAll, expect, it } from 'vitest';
import { screen as ours } from './desktop/screen.ts';

const folder = mkdtempSync(join(tmpdir(), 'standin-'));
app.setPath('userData', folder);
afterAll(() => rmSync(folder, { recursive: true, force: true }));

it('is ready without a browser', async () => {
  await app.whenReady();
  expect(safeStorage.decryptString(safeStorage.encryptString('Grüße'))).toBe('Grüße');
});

it('finds the display that shows most of a window, else the nearest', () => {
  const info = (id: string, left: number) => ({
    ...{ id, left, top: 0, width: 1000, height: 800, isPrimary: id === '1', isInternal: false, label: '' },
    ...{ availLeft: left, availTop: 30, availWidth: 1000, availHeight: 770 },
    ...{ devicePixelRatio: 1, orientation: { angle: 0 }, colorDepth: 24 },
  });
  ours.setDisplays([info('2', 1000), info('1', 0)]);
  const displayAt = (x: number) => screen.getDisplayMatching({ x, y: 0, width: 400, height: 300 }).id;
  expect([-5000, 0, 700, 900, 5000].map(displayAt)).toEqual([1, 1, 1, 2, 2]);
  expect(screen.getPrimaryDisplay().workArea).toEqual({ x: 0, y: 30, width: 1000, height: 770 });
});

it('checks one of the radio items that stand together', () => {
  const radio = (label: string, checked = false) => ({ type: 'radio' as const, label, checked });
  const { items } = Menu.buildFromTemplate([
    radio('a', true),
    radio('b'),
    { type: 'separator' },
    radio('c', true),
  ]);
  items[1]!.click();
  expect(items.filter((item) => item.checked).map((item) => item.label)).toEqual(['b', 'c']);
});

it('knows the size of a picture, and says that it can’t scale one', () => {
  const icon = nativeImage.createFromPath(join(import.meta.dirname, '../../../resources/tray-32.png'));
  expect(icon.getSize()).toEqual({ width: 32, height: 32 });
  expect(nativeImage.createFromDataURL(icon.toDataURL()).getSize()).toEqual({ width: 32, height: 32 });
  const small = icon.resize({ width: 16 });
  expect(small.getSize()).toEqual({ width: 16, height: 16 });
  expect(() => small.toPNG()).toThrow('can’t scale');
  expect(nativeImage.createFromPath('/nowhere.png').isEmpty()).toBe(true);
});
