import { join } from 'node:path';
import { app, dialog } from 'electron';
import { expect, it } from 'vitest';
import { resolveBootMode } from './boot-mode.ts';
import { devUserDataPath } from './dev-user-data-path.ts';
import { enterHeadlessMode, isHeadless, resolveHeadless } from './headless.ts';

it.each([
  ['--serve', true, true, 'serve'],
  ['--serve', true, false, 'gui'],
  ['--serve', false, true, 'gui'],
  ['--serve=1', true, true, 'gui'],
  ['--SERVE', true, true, 'gui'],
  ['orvelle://chat?text= --serve', true, true, 'gui'],
])('%s with agents %s and background %s boots %s', (argument, agentsEnabled, background, expected) => {
  expect(resolveBootMode({ argv: ['orvelle', argument], agentsEnabled, background })).toBe(expected);
});

it.each([
  [false, false, join('/config', 'id.dev')],
  [false, true, null],
  [true, false, null],
])('packaged %s, folder named %s: the data move to %s', (packaged, explicit, expected) => {
  expect(devUserDataPath({ packaged, explicit, appData: '/config', appId: 'id' })).toBe(expected);
});

it.each([
  ['1', false, true],
  ['1', true, false],
  ['true', false, false],
])('DESKTOP_E2E_HEADLESS=%s, packaged %s: headless is %s', (value, isPackaged, expected) => {
  expect(resolveHeadless({ env: { DESKTOP_E2E_HEADLESS: value }, isPackaged })).toBe(expected);
});

it('answers dialogs itself in a headless run', async () => {
  enterHeadlessMode(app, dialog, 'darwin');
  expect(isHeadless()).toBe(true);
  expect(await dialog.showMessageBox({ message: 'Sure?', cancelId: 1 })).toEqual({
    response: 0,
    checkboxChecked: false,
  });
});
