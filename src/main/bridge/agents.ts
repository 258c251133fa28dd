import { setTimeout as sleep } from 'node:timers/promises';
import type { WebContents } from 'electron';
import { setPerson } from '../agents/agent-host.ts';
import { AGENTS_DISABLED_STREAM_MESSAGE, agentsEnabled } from '../agents/agents-gate.ts';
import { validateDriveRequest } from '../agents/drive/drive-request.ts';
import {
  createDriveStreamRegistry,
  performDriveRequest,
  requireSocket,
} from '../agents/drive/drive-transport.ts';
import { listFolderFiles } from '../agents/folders/folder-files.ts';
import { projectFolders } from '../agents/folders/project-folders.ts';
import {
  attachRuntimeClient,
  ensureRuntime,
  retireAutomationAllowlist,
  runtimeSocketPath,
  runtimeToken,
  stopRuntime,
} from '../agents/runtime/runtime-host.ts';
import { terminalManager } from '../agents/terminals/terminal-manager.ts';
import {
  automationApproval,
  productTools,
  setActiveProject,
  setActiveWorkspace,
} from '../agents/tools/product-tools.ts';
import { handleAgentCall } from './agents-handle.ts';
import { receive } from './handle.ts';
import { frameSender, onPageGone, parseStreamCancel, parseStreamStart, streamKey } from './streams.ts';

/** The first terminal finds its tools ready, and the first screen has not waited for them. */
const TOOLS_WARM_UP_DELAY_MS = 5_000;

/** A terminal opens without the tools rather than wait for a slow service. */
const TERMINAL_TOOLS_WAIT_MS = 3_000;

/** Registered in every build: with the agent layer off each call refuses, so the page hears why. */
export function registerAgentHandlers() {
  registerRuntime();
  registerDriveStreams();
  registerProductTools();
  registerFolders();
  registerTerminals();
}

function registerRuntime() {
  handleAgentCall('local:ensure', async ({ productId, appConfigJson }) => {
    await ensureRuntime(productId, appConfigJson);
  });
  handleAgentCall('local:drive-info', () => {
    const token = runtimeToken();
    return token === null ? { running: false } : { running: true, token };
  });
  handleAgentCall('local:retire-allowlist', retireAutomationAllowlist);
  handleAgentCall('local:set-person', setPerson);
  handleAgentCall('local:stop', stopRuntime);
  handleAgentCall('drive:request', (request) =>
    performDriveRequest(requireSocket(runtimeSocketPath()), validateDriveRequest(request, 'drive:request')),
  );
}

function registerDriveStreams() {
  const streams = createDriveStreamRegistry(runtimeSocketPath, attachRuntimeClient);
  const watched = new WeakSet<WebContents>();

  receive('drive:stream', (message, page) => {
    const start = parseStreamStart(message);
    if (!start) return;
    const sendFrame = frameSender(page, 'drive', start.id);
    if (!agentsEnabled()) return sendFrame({ kind: 'error', message: AGENTS_DISABLED_STREAM_MESSAGE });
    if (!watched.has(page)) {
      // The runtime stores a turn only when it sees that nobody reads it any more.
      const keyPrefix = streamKey(page, '');
      onPageGone(page, () => streams.cancelAll(keyPrefix));
      watched.add(page);
    }
    streams.start(streamKey(page, start.id), start.request, sendFrame);
  });

  receive('drive:stream-cancel', (message, page) => {
    const cancel = parseStreamCancel(message);
    if (cancel) streams.cancel(streamKey(page, cancel.id));
  });
}

function registerProductTools() {
  handleAgentCall('product-tools:ensure', (fresh) => productTools.beginTurn({ fresh }));
  handleAgentCall('product-tools:set-project', setActiveProject);
  handleAgentCall('product-tools:set-workspace', setActiveWorkspace);
  handleAgentCall('automation-approval:answer', (answer, page) => automationApproval.answer(page.id, answer));
  setTimeout(() => void productTools.ensure('terminal'), TOOLS_WARM_UP_DELAY_MS).unref();
}

function registerFolders() {
  handleAgentCall('projects:connect-folder', projectFolders.connect);
  handleAgentCall('projects:disconnect-folder', projectFolders.disconnect);
  handleAgentCall('projects:connected-folder', projectFolders.read);
  handleAgentCall('projects:folder-files', async ({ projectId, query }) =>
    listFolderFiles((await projectFolders.read(projectId)).path, query),
  );
}

function registerTerminals() {
  const terminals = terminalManager();
  handleAgentCall('terminal:open', async (request) => terminals.open(request, await terminalTools()));
  handleAgentCall('terminal:write', ({ sessionId, data }) => terminals.write(sessionId, data));
  handleAgentCall('terminal:resize', ({ sessionId, cols, rows }) => terminals.resize(sessionId, cols, rows));
  handleAgentCall('terminal:close', terminals.close);
  handleAgentCall('terminal:pick-folder', terminals.pickFolder);
  handleAgentCall('terminal:list', terminals.list);
  handleAgentCall('terminal:snapshot', terminals.snapshot);
  handleAgentCall('terminal:rename', ({ sessionId, title }) => terminals.rename(sessionId, title));
}

async function terminalTools() {
  const tooLate = sleep(TERMINAL_TOOLS_WAIT_MS, null, { ref: false });
  return (await Promise.race([productTools.ensure('terminal'), tooLate])) ?? undefined;
}
