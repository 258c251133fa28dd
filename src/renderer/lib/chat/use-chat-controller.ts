import type { ChatController } from '@orvelle/app-core/chat/controller/controller-types.ts';
import { NO_SCOPE } from '@orvelle/app-core/chat/controller/conversations.ts';
import { createChatController } from '@orvelle/app-core/chat/controller/create-chat-controller.ts';
import { type ChatLane, classifyDesktopBackend } from '@orvelle/app-core/chat/lanes/chat-lane.ts';
import { COMPACT_ID_PREFIX } from '@orvelle/app-core/chat/lanes/cloud-compaction.ts';
import { createCloudLane } from '@orvelle/app-core/chat/lanes/cloud-lane.ts';
import { createLocalLane } from '@orvelle/app-core/chat/lanes/local-lane.ts';
import type { ModelOptions } from '@orvelle/app-core/chat/models/model-options.ts';
import { warmRunnerThenReload } from '@orvelle/app-core/chat/models/model-roster.ts';
import { CHAT_MODEL_DEFAULT_AGENT } from '@orvelle/app-core/chat/prefs/chat-prefs.ts';
import { readChatWebSearch, writeChatWebSearch } from '@orvelle/app-core/chat/prefs/page-chat-prefs.ts';
import { setThreadListProjectScope } from '@orvelle/app-core/chat/sessions/thread-api.ts';
import { onWindowReturn } from '@orvelle/app-core/hooks/use-focus-generation.ts';
import { onConnectionBack } from '@orvelle/app-core/lib/live-updates/connection-back.ts';
import { config } from '@orvelle/config/app-config.ts';
import { chatNamespace } from '@orvelle/utils/helpers/project-id.ts';
import { useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { useConnectedFolder } from '../../hooks/use-connected-folder.ts';
import { useLocalModelOptions } from '../../hooks/use-local-model-options.ts';
import { useRuntimeHealth } from '../../hooks/use-runtime-health.ts';
import { useSessionUser } from '../../providers/seams/session-hooks.ts';
import { localDrive } from '../agents/local-drive-client.ts';
import { openBilling } from '../billing.ts';
import { nativeApi } from '../native-api.ts';
import { openInBrowser } from '../open-in-browser.ts';
import { useWorkspace } from '../workspace/use-workspace.ts';
import { isWorkspaceReadable } from '../workspace/workspace-rules.ts';
import { ensureRunnerForChat } from './chat-runtime.ts';
import { desktopChatPrefs } from './desktop-chat-prefs.ts';
import { desktopChatSessions } from './desktop-chat-sessions.ts';
import { desktopCloudHost } from './desktop-cloud-host.ts';
import { desktopLocalHost } from './desktop-local-host.ts';

const webSearch = {
  read: () => readChatWebSearch(CHAT_MODEL_DEFAULT_AGENT),
  write: (isOn: boolean) => writeChatWebSearch(CHAT_MODEL_DEFAULT_AGENT, isOn),
};

const onRuntimeReady = (listener: () => void) => nativeApi.events.onRunnerReady(() => listener());

function onLookedAt(listener: () => void) {
  const stops = [onConnectionBack(listener), onWindowReturn(listener)];
  return () => {
    for (const stop of stops) stop();
  };
}

/** Both lanes live side by side, so that a change of model interrupts no stream. */
function createBackends() {
  const local = createLocalLane(desktopLocalHost);
  const cloud = createCloudLane(desktopCloudHost, ({ sessionId, modelKey, ...route }) => {
    const isCloud = classifyDesktopBackend(modelKey) === 'cloud';
    return {
      ...route,
      cloudModel: (isCloud && modelKey) || '',
      cloudProvider: '',
      thread: isCloud ? sessionId : '',
    };
  });
  return { forKind: (lane: ChatLane) => (lane === 'cloud' ? cloud : local), all: [local, cloud] };
}

/** The runtime is asked for its models once it serves, and again whenever it comes back. */
function useWarmRuntime({ reload }: ModelOptions) {
  useEffect(() => {
    let isMounted = true;
    void warmRunnerThenReload(ensureRunnerForChat, () => isMounted && reload());
    const unsubscribe = onRuntimeReady(reload);
    return () => {
      isMounted = false;
      unsubscribe();
    };
  }, [reload]);
}

/** The source of the "@" list, while the active project has a connected folder. */
function useFolderFiles() {
  const { path, projectId } = useConnectedFolder();
  return useMemo(() => {
    if (!path || !projectId) return undefined;
    return async (query: string) =>
      (await nativeApi.projects.folderFiles(projectId, query)).map((file) => ({ path: file }));
  }, [path, projectId]);
}

/** Makes the controller, once for the window. A change of workspace resets its conversation in place. */
export function useChatController(): ChatController {
  const options = useLocalModelOptions(localDrive);
  const userId = useSessionUser()?.id ?? '';
  const workspace = useWorkspace();
  const isReadable = isWorkspaceReadable(workspace);
  const projectId = (isReadable && workspace.projectId) || undefined;
  const inputs = {
    options,
    workspace: {
      namespace: isReadable ? chatNamespace(userId, projectId) : '',
      scope: workspace.organizationId ?? NO_SCOPE,
      projectId,
    },
    favoritesNamespace: userId,
    configUnreadable: useRuntimeHealth()?.configUnreadable ?? false,
    mentionSource: useFolderFiles(),
  };
  const [chat] = useState(() => ({
    ...createChatController({
      ...inputs,
      backends: createBackends(),
      sessions: desktopChatSessions,
      prefs: desktopChatPrefs,
      webSearch: config.ai.webSearch?.enabled === false ? undefined : webSearch,
      compaction: { lane: 'cloud', summaryIdPrefix: COMPACT_ID_PREFIX },
      onSourcesAvailable: onRuntimeReady,
      onLookedAt,
    }),
    openBilling,
    openLink: openInBrowser,
  }));
  // Set before the paint, so that no frame shows one workspace's chat in another.
  useLayoutEffect(() => {
    setThreadListProjectScope(projectId ?? null);
    chat.setInputs(inputs);
  });
  useEffect(chat.start, []);
  useWarmRuntime(options);
  return chat;
}
