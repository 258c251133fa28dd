import { contextBridge } from 'electron';
import { readApiUrlArgument } from './api-url-argument.ts';
import type { Bridged } from './calls.ts';
import { call, keepUntilHeard, send, subscribe } from './channels.ts';
import { followFullScreen } from './full-screen.ts';
import type { NativeApi } from './native-api.ts';
import { streamBridge } from './stream-bridge.ts';

// Only the stylesheet needs to know it, so it reaches the page as an attribute.
subscribe('window:graphics-chip')((hasChip) =>
  document.documentElement.toggleAttribute('data-graphics-chip', hasChip),
);

const ensureProductTools = call('product-tools:ensure');
const answerApproval = call('automation-approval:answer');

const api: Bridged<NativeApi> = {
  platform: process.platform as NativeApi['platform'],
  windowChrome: { onFullScreenChange: followFullScreen() },
  auth: {
    getToken: call('auth:get-token'),
    setToken: call('auth:set-token'),
    clearToken: call('auth:clear-token'),
  },
  shell: { openExternal: call('shell:open-external') },
  analytics: { send: (message) => send('analytics:send', message) },
  support: { open: call('support:open') },
  updater: {
    check: call('updater:check'),
    install: call('updater:install'),
    onUpdateAvailable: keepUntilHeard('updater:update-available'),
  },
  deepLink: { takePending: call('deep-link:take-pending'), onLink: subscribe('deep-link:link') },
  oauth: { openLoopback: call('oauth:open-loopback') },
  backend: {
    apiUrl: readApiUrlArgument(process.argv),
    request: call('backend:request'),
    upload: call('backend:upload'),
    stream: streamBridge('backend'),
  },
  drive: { request: call('drive:request'), stream: streamBridge('drive') },
  local: {
    ensureLocal: call('local:ensure'),
    driveInfo: call('local:drive-info'),
    retireAllowlist: call('local:retire-allowlist'),
    setPerson: call('local:set-person'),
    stopLocal: call('local:stop'),
  },
  productTools: {
    ensure: (options) => (options === undefined ? ensureProductTools() : ensureProductTools(options)),
    setProject: call('product-tools:set-project'),
    setWorkspace: call('product-tools:set-workspace'),
  },
  automationApproval: {
    onRequest: subscribe('automation-approval:request'),
    onDismiss: subscribe('automation-approval:dismiss'),
    answer: (id, allow) => answerApproval({ id, allow }),
  },
  projects: {
    connectFolder: call('projects:connect-folder'),
    disconnectFolder: call('projects:disconnect-folder'),
    connectedFolder: call('projects:connected-folder'),
    folderFiles: call('projects:folder-files'),
  },
  terminal: {
    open: call('terminal:open'),
    write: call('terminal:write'),
    resize: call('terminal:resize'),
    close: call('terminal:close'),
    pickFolder: call('terminal:pick-folder'),
    list: call('terminal:list'),
    snapshot: call('terminal:snapshot'),
    rename: call('terminal:rename'),
    onData: subscribe('terminal:data'),
    onExit: subscribe('terminal:exit'),
  },
  loginItem: { read: call('login-item:read'), set: call('login-item:set') },
  events: {
    onRunnerReady: subscribe('events:runner-ready'),
    onRunnerDown: subscribe('events:runner-down'),
    onDataRefresh: subscribe('events:data-refresh'),
    onFileDownload: subscribe('events:file-download'),
  },
};

// Confirms each link that arrives. The host keeps it until then, since a reload could have swallowed it.
subscribe('deep-link:link')((route) => send('deep-link:heard', route));

try {
  contextBridge.exposeInMainWorld('api', api);
} catch (error) {
  console.error(error);
}
