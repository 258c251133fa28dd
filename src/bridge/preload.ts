import { contextBridge, ipcRenderer } from 'electron';
import type { BridgeCalls, Bridged, Reply } from './calls.ts';
import type { NativeApi } from './native-api.ts';

type Answer<Channel extends keyof BridgeCalls> = Promise<Reply<Awaited<ReturnType<BridgeCalls[Channel]>>>>;

const call =
  <Channel extends keyof BridgeCalls>(channel: Channel) =>
  (...args: Parameters<BridgeCalls[Channel]>): Answer<Channel> =>
    ipcRenderer.invoke(channel, ...args);

const api: Bridged<NativeApi> = {
  platform: process.platform,
  backend: {
    request: call('backend:request'),
  },
};

contextBridge.exposeInMainWorld('api', api);
