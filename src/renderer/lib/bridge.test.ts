import { expect, it, vi } from 'vitest';
import type { NativeApi } from '../../bridge/native-api.ts';
import { createBridge } from './bridge.ts';

function setUp() {
  const pending = Promise.withResolvers<string[]>();
  const pushes = new Set<(route: string) => void>();
  const openExternal = vi.fn(async () => {});
  const host: Pick<NativeApi, 'shell' | 'deepLink'> = {
    shell: { openExternal },
    deepLink: {
      takePending: () => pending.promise,
      onLink(callback) {
        pushes.add(callback);
        return () => pushes.delete(callback);
      },
    },
  };
  const push = (route: string) => {
    for (const callback of pushes) callback(route);
  };
  return { ...createBridge(host as NativeApi), pending, push, openExternal };
}

it('loses no link and repeats none when its subscriber mounts twice', async () => {
  const { bridge, pending, push } = setUp();
  const heard: string[] = [];
  const hear = (route: string) => heard.push(route);
  bridge.onDeepLink(hear)();
  pending.resolve(['/first', '/second']);
  await pending.promise;
  push('/between');
  expect(heard).toEqual([]);
  bridge.onDeepLink(hear);
  push('/live');
  expect(heard).toEqual(['/first', '/second', '/between', '/live']);
});

it('asks the host to open web addresses only', async () => {
  const { bridge, openExternal } = setUp();
  for (const url of ['file:///etc/passwd', 'javascript:alert(1)', 'mailto:a@b.example', 'no address']) {
    await expect(bridge.openExternal(url)).rejects.toThrow('Only http(s) URLs can be opened');
  }
  await bridge.openExternal('HTTPS://bank.example');
  expect(openExternal.mock.calls).toEqual([['HTTPS://bank.example']]);
});
