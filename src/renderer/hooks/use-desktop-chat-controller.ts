import { isDesktopCliId } from '@orvelle/agent-core-types/desktop-clis.ts';
import { PENDING_ATTACHMENTS } from '@orvelle/app-core/chat/attachments/attachment-kinds.ts';
import { inlineTextLimitFor } from '@orvelle/app-core/chat/attachments/attachment-limits.ts';
import type { ChatController } from '@orvelle/app-core/chat/controller/controller-types.ts';
import { NO_SCOPE } from '@orvelle/app-core/chat/controller/conversations.ts';
import { useChatController } from '@orvelle/app-core/chat/controller/use-chat-controller.ts';
import { type ChatLane, classifyDesktopBackend } from '@orvelle/app-core/chat/lanes/chat-lane.ts';
import { COMPACT_ID_PREFIX, createCloudLane } from '@orvelle/app-core/chat/lanes/cloud-lane.ts';
import type { CloudLaneInput } from '@orvelle/app-core/chat/lanes/cloud-request.ts';
import { createLocalLane } from '@orvelle/app-core/chat/lanes/local-lane.ts';
import { attachmentCapabilityFor } from '@orvelle/app-core/chat/models/hosted-models.ts';
import type { ModelOptions } from '@orvelle/app-core/chat/models/model-options.ts';
import { warmRunnerThenReload } from '@orvelle/app-core/chat/models/model-roster.ts';
import { CHAT_MODEL_DEFAULT_AGENT } from '@orvelle/app-core/chat/prefs/chat-prefs.ts';
import { readChatWebSearch, writeChatWebSearch } from '@orvelle/app-core/chat/prefs/page-chat-prefs.ts';
import { setThreadListProjectScope } from '@orvelle/app-core/chat/sessions/thread-api.ts';
import { useLatestRef } from '@orvelle/app-core/hooks/use-latest-ref.ts';
import { config } from '@orvelle/config/app-config.ts';
import {
  HOUSE_PROVIDER_ID,
  type ModelKey,
  parseDesktopRunnerKey,
} from '@orvelle/runner-protocol/model-key.ts';
import { chatNamespace } from '@orvelle/utils/helpers/project-id.ts';
import { type RefObject, useCallback, useEffect, useMemo, useState } from 'react';
import { localDrive } from '../lib/agents/local-drive-client.ts';
import { ensureRunnerForChat } from '../lib/chat/chat-runtime.ts';
import { desktopChatPrefs } from '../lib/chat/desktop-chat-prefs.ts';
import { desktopChatSessions } from '../lib/chat/desktop-chat-sessions.ts';
import { desktopCloudHost } from '../lib/chat/desktop-cloud-host.ts';
import { desktopLocalHost } from '../lib/chat/desktop-local-host.ts';
import { nativeApi } from '../lib/native-api.ts';
import { useWorkspace } from '../lib/workspace/use-workspace.ts';
import { isWorkspaceReadable } from '../lib/workspace/workspace-rules.ts';
import { useSessionUser } from '../providers/seams/session-hooks.ts';
import { useLocalModelOptions } from './use-local-model-options.ts';

const WEB_SEARCH_CONFIGURED = config.ai.webSearch?.enabled !== false;

const onRuntimeReady = (listener: () => void) => nativeApi.events.onRunnerReady(() => listener());

/** Both lanes live side by side, so that a change of model interrupts no stream. */
function createBackends(choices: RefObject<Pick<CloudLaneInput, 'webSearch' | 'projectId'>>) {
  const local = createLocalLane({ ...desktopLocalHost, project: () => choices.current.projectId });
  const cloud = createCloudLane(
    desktopCloudHost,
    ({ sessionId, modelKey, reasoningEffort, contextWindow }) => {
      const isCloud = classifyDesktopBackend(modelKey) === 'cloud';
      return {
        cloudModel: (isCloud && modelKey) || '',
        cloudProvider: '',
        thread: isCloud ? sessionId : '',
        reasoningEffort,
        contextWindow,
        ...choices.current,
      };
    },
  );
  return { forKind: (lane: ChatLane) => (lane === 'cloud' ? cloud : local), all: [local, cloud] };
}

/** Until a vendor has listed its models, nobody knows what the chosen one reads. */
function isModelUnlisted(key: ModelKey | null, options: ModelOptions) {
  const vendor = options.selectionFor(key)?.provider;
  const isVendor = vendor !== HOUSE_PROVIDER_ID && options.providers.some(({ id }) => id === vendor);
  return (
    !options.loaded ||
    options.catalogPending ||
    (isVendor && !options.attachmentState.discovered.has(vendor ?? ''))
  );
}

function attachmentRules(key: ModelKey | null, options: ModelOptions) {
  const cliId = parseDesktopRunnerKey(key ?? '')?.connectionId;
  if (!cliId) {
    return {
      supportsImages: options.supportsImagesFor(key),
      supportsDocuments: options.supportsDocumentsFor(key),
      attachmentCapability: isModelUnlisted(key, options)
        ? PENDING_ATTACHMENTS
        : attachmentCapabilityFor(key, options.attachmentState),
    };
  }
  const cli = options.clis.find(({ toolId }) => toolId === cliId);
  const supportsDocuments = cli?.documents ?? isDesktopCliId(cliId);
  return {
    supportsImages: cli?.images ?? isDesktopCliId(cliId),
    supportsDocuments,
    attachmentCapability: {
      kinds: [],
      anyFile: supportsDocuments,
      maxInlineTextBytes: inlineTextLimitFor(options.contextWindowFor(key)),
    },
  };
}

/** The answer is undefined until the person has given one, which leaves it to the service. */
function useWebSearchAnswer() {
  const [answer, setAnswer] = useState(() => readChatWebSearch(CHAT_MODEL_DEFAULT_AGENT));
  const store = useCallback((next: boolean) => {
    setAnswer(next);
    writeChatWebSearch(CHAT_MODEL_DEFAULT_AGENT, next);
  }, []);
  return [WEB_SEARCH_CONFIGURED && answer, store] as const;
}

/** Once for the window. A change of workspace resets its conversation in place. */
export function useDesktopChatController(): ChatController {
  const options = useLocalModelOptions(localDrive);
  const userId = useSessionUser()?.id ?? '';
  const workspace = useWorkspace();
  const isReadable = isWorkspaceReadable(workspace);
  const projectId = isReadable ? workspace.projectId : null;
  // While rendering, so that it is current before anything is listed.
  setThreadListProjectScope(projectId);

  const [webSearch, setWebSearch] = useWebSearchAnswer();
  const choices = useLatestRef({ webSearch, projectId: projectId ?? undefined });
  const [backends] = useState(() => createBackends(choices));

  const { reload } = options;
  useEffect(() => {
    let isMounted = true;
    void warmRunnerThenReload(ensureRunnerForChat, () => isMounted && reload());
    const unsubscribe = onRuntimeReady(reload);
    return () => {
      isMounted = false;
      unsubscribe();
    };
  }, [reload]);

  const chat = useChatController({
    backends,
    options,
    sessions: desktopChatSessions,
    prefs: desktopChatPrefs,
    workspace: {
      namespace: isReadable ? chatNamespace(userId, projectId) : '',
      scope: workspace.organizationId ?? NO_SCOPE,
    },
    compaction: { lane: 'cloud', summaryIdPrefix: COMPACT_ID_PREFIX },
    onSourcesAvailable: onRuntimeReady,
  });
  // Only a vendor's list says what its model reads and how much it holds, and the picker may never be opened.
  const { discover } = options;
  const vendor =
    chat.backendKind === 'cloud' && !chat.pickerOpen ? chat.currentSelection?.provider : undefined;
  const unlistedVendor = vendor && options.modelsFor(vendor).length === 0 ? vendor : null;
  useEffect(() => {
    if (unlistedVendor) discover(unlistedVendor);
  }, [unlistedVendor, discover]);

  const attachments = useMemo(
    () => attachmentRules(chat.modelKey, chat.options),
    [chat.modelKey, chat.options],
  );

  return useMemo(() => {
    const cloud = chat.cloudBackend;
    return {
      ...chat,
      ...attachments,
      useLocalRunner: chat.backendKind === 'local',
      webSearch: webSearch ?? chat.options.webTools,
      webSearchAvailable: WEB_SEARCH_CONFIGURED && chat.backendKind === 'cloud',
      setWebSearch,
      compactHistory: cloud.compact,
      canCompact: cloud.canCompact ?? false,
      sendDisabled: chat.namespace === '',
      favoritesNamespace: userId,
    };
  }, [chat, attachments, webSearch, setWebSearch, userId]);
}
