import { beforeEach, expect, it, vi } from 'vitest';
import type { NativeApi } from '../../../bridge/native-api.ts';
import type { ConnectedFolderResult } from '../../../bridge/payloads/agents.ts';
import { folderBasename, releaseProjectFolder } from './connected-folder.ts';
import { createConnectedFolderStore } from './create-connected-folder-store.ts';

const build = vi.hoisted(() => ({ agentsEnabled: true }));
vi.mock('../config.ts', () => ({ clientConfig: build, connectedFoldersEnabled: () => build.agentsEnabled }));

beforeEach(() => {
  build.agentsEnabled = true;
});

const settled = () => new Promise((resolve) => setTimeout(resolve));

async function watchingCabin() {
  const host = {
    connectedFolder: vi.fn(async (id: string) => ({ path: `/papers/${id}` })),
    connectFolder: vi.fn<NativeApi['projects']['connectFolder']>(),
    disconnectFolder: vi.fn<NativeApi['projects']['disconnectFolder']>(),
  };
  const store = createConnectedFolderStore(() => host);
  store.watch('cabin');
  store.watch('cabin');
  await settled();
  return { host, store };
}

it('reads once for all who watch, and not at all while the feature is off', async () => {
  expect((await watchingCabin()).host.connectedFolder).toHaveBeenCalledOnce();
  build.agentsEnabled = false;
  const { host, store } = await watchingCabin();
  store.refresh();
  expect(host.connectedFolder).not.toHaveBeenCalled();
});

it.each<[ConnectedFolderResult | 'throws', string, string | null]>([
  [{ ok: true, path: '/deeds' }, '/deeds', null],
  [null, '/papers/cabin', null],
  [{ ok: false, code: 'SECRETS' }, '/papers/cabin', 'SECRETS'],
  ['throws', '/papers/cabin', 'REFUSED'],
])('a pick that answers %j leaves %s and the error %s', async (result, path, error) => {
  const { host, store } = await watchingCabin();
  host.disconnectFolder.mockResolvedValue({ ok: false, code: 'UNAVAILABLE' });
  await store.disconnect();
  expect(store.getState().error).toBe('UNAVAILABLE');

  host.connectFolder.mockImplementation(async () => (result === 'throws' ? Promise.reject() : result));
  expect(await Promise.all([store.connect(), store.connect()])).toEqual([error, null]);
  expect(host.connectFolder).toHaveBeenCalledOnce();
  expect(store.getState()).toEqual({ projectId: 'cabin', status: 'ready', path, error, busy: false });
});

it('has no folder after a disconnect', async () => {
  const { host, store } = await watchingCabin();
  host.disconnectFolder.mockResolvedValue({ ok: true });
  await store.disconnect();
  expect(store.getState().path).toBeNull();
});

it.each([
  ['boat', '/papers/boat'],
  [null, null],
])('drops late reads and picks once it watches %s', async (projectId, path) => {
  const { host, store } = await watchingCabin();
  const late = Promise.withResolvers<{ ok: true; path: string }>();
  host.connectFolder.mockReturnValue(late.promise);
  host.connectedFolder.mockReturnValueOnce(late.promise);
  void store.connect();
  store.watch('shed');
  store.watch(projectId);
  await settled();
  late.resolve({ ok: true, path: '/late' });
  await settled();
  expect(store.getState()).toMatchObject({ projectId, path, busy: false });
});

it('writes nothing while the runtime is away, and reads again when it is back', async () => {
  const { host, store } = await watchingCabin();
  host.connectedFolder.mockRejectedValueOnce(new Error('not running'));
  store.refresh();
  await settled();
  expect(store.getState().status).toBe('unreachable');
  await store.connect();
  expect(host.connectFolder).not.toHaveBeenCalled();

  store.refreshIfUnreachable();
  store.refreshIfUnreachable();
  await settled();
  expect([store.getState().status, host.connectedFolder.mock.calls.length]).toEqual(['ready', 3]);
});

it('never fails a delete over a host that is not there', async () => {
  await expect(releaseProjectFolder('cabin')).resolves.toBeUndefined();
});

it.each([
  ['C:\\Papers\\Cabin\\', 'Cabin'],
  ['/papers//cabin', 'cabin'],
  ['/', '/'],
])('names %s "%s"', (path, name) => {
  expect(folderBasename(path)).toBe(name);
});
