import { EventEmitter } from 'node:events';
import type { WebContents } from 'electron';
import { afterEach, expect, it, vi } from 'vitest';

afterEach(() => vi.unstubAllEnvs());

/** The updater of a fresh run, over a library that needs no installed application. */
async function startRun(check: () => Promise<unknown>) {
  const library = Object.assign(new EventEmitter(), {
    checkForUpdates: vi.fn(check),
    checkForUpdatesAndNotify: vi.fn(check),
    quitAndInstall: vi.fn(() => quitting),
  });
  let quitting = false;
  const [broadcast, push, error] = [vi.fn(), vi.fn(), vi.fn()];
  vi.resetModules();
  vi.doMock('./electron-updater.ts', () => ({ autoUpdater: library }));
  vi.doMock('../broadcast.ts', () => ({ broadcast, push }));
  vi.doMock('../log.ts', () => ({ log: { error } }));
  vi.doMock('../window/close-behaviour.ts', () => ({
    markQuitting: () => (quitting = true),
    unmarkQuitting: () => (quitting = false),
  }));
  return { library, broadcast, push, error, isQuitting: () => quitting, ...(await import('./updater.ts')) };
}

const release = (version: string, downloadPromise?: Promise<unknown>) => ({
  updateInfo: { version },
  downloadPromise,
});

it.each([
  [false, undefined, false],
  [true, '1', false],
  [true, 'true', true],
])('packaged %s, DESKTOP_DISABLE_UPDATER=%s: updates are on: %s', async (isPackaged, value, isOn) => {
  vi.stubEnv('DESKTOP_DISABLE_UPDATER', value);
  const run = await startRun(async () => null);
  await run.initAutoUpdater(isPackaged);
  expect(run.library.checkForUpdatesAndNotify).toHaveBeenCalledTimes(isOn ? 1 : 0);
  expect(await run.checkForUpdates(isPackaged)).toEqual({ status: isOn ? 'not-available' : 'disabled' });
});

it.each([
  ['an older release', async () => release('0.9.0'), { status: 'not-available' }],
  ['no feed', () => Promise.reject(new Error('offline')), { status: 'error', message: 'offline' }],
  [
    'a broken download',
    async () => release('9.0.0', Promise.reject('cut off')),
    { status: 'error', message: 'Update check failed' },
  ],
])('installs nothing after %s', async (_what, check, expected) => {
  const run = await startRun(check);
  expect(await run.checkForUpdates(true)).toEqual(expected);
  expect(run.installUpdate(true)).toBe(false);
  expect(run.isQuitting()).toBe(false);
});

it('offers an update only once it is on disk, and marks the quit before it installs', async () => {
  const download = Promise.withResolvers<void>();
  const run = await startRun(async () => release('9.0.0', download.promise));
  const checked = run.checkForUpdates(true);
  await vi.waitUntil(() => run.library.checkForUpdates.mock.settledResults[0]?.type === 'fulfilled');
  expect(run.installUpdate(true)).toBe(false);

  download.resolve();
  expect(await checked).toEqual({ status: 'available', version: '9.0.0' });
  expect(run.installUpdate(true)).toBe(true);
  expect(run.library.quitAndInstall).toHaveBeenCalledWith(false, true);
  expect(run.library.quitAndInstall).toHaveReturnedWith(true);
});

it('says so and runs on as before when the installer does not start, and can try again', async () => {
  const run = await startRun(async () => release('9.0.0', Promise.resolve()));
  await run.checkForUpdates(true);
  run.library.quitAndInstall.mockImplementationOnce(() => run.library.emit('error', new Error('declined')));
  expect(run.installUpdate(true)).toBe(false);
  expect(run.isQuitting()).toBe(false);
  expect(run.installUpdate(true)).toBe(true);
});

it('only logs a failed check at launch, and only announces a finished download', async () => {
  const failure = new Error('offline');
  const run = await startRun(() => Promise.reject(failure));
  await run.initAutoUpdater(true);
  expect(run.error).toHaveBeenCalledWith('auto-update check failed', failure);

  run.library.emit('update-downloaded', { version: '9.0.0' });
  expect(run.broadcast).toHaveBeenCalledWith('updater:update-available', '9.0.0');
  expect(run.library.quitAndInstall).not.toHaveBeenCalled();
  expect(run.installUpdate(true)).toBe(true);
});

it('tells each document that loads after the download', async () => {
  const run = await startRun(async () => null);
  const page = new EventEmitter();
  run.repeatUpdateNotice(page as WebContents);
  await run.initAutoUpdater(true);
  page.emit('did-finish-load');
  run.library.emit('update-downloaded', { version: '9.0.0' });
  page.emit('did-finish-load');
  expect(run.push.mock.calls).toEqual([[page, 'updater:update-available', '9.0.0']]);
});
