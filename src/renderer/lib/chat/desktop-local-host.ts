import type { LocalLaneHost } from '@orvelle/app-core/chat/lanes/local-lane.ts';
import { notifyProvidersChanged } from '@orvelle/app-core/chat/prefs/page-chat-prefs.ts';
import { localDrive } from '../agents/local-drive-client.ts';
import { ensureRunnerReady } from '../agents/local-runner.ts';
import { nativeApi } from '../native-api.ts';

const ensureAppTools = (fresh: boolean) => nativeApi.productTools.ensure({ fresh }).catch(() => null);

export const desktopLocalHost: LocalLaneHost = {
  client: localDrive,
  ensureRuntime: ensureRunnerReady,
  appTools: ensureAppTools,
  onSignedOut: notifyProvidersChanged,
};
