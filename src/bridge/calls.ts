import type { NativeApi } from './native-api.ts';
import type {
  DriveRequest,
  RunnerDownReason,
  TerminalDataPayload,
  TerminalExitPayload,
  ToolApprovalAnswer,
  ToolApprovalPrompt,
} from './payloads/agents.ts';
import type { BackendRequest, StreamCancel, StreamStart } from './payloads/backend.ts';
import type { AnalyticsMessage, FileDownload } from './payloads/desktop.ts';

/**
 * Every call that crosses the bridge, by the channel it travels on.
 * Host and preload compile against this list.
 */
export interface BridgeCalls {
  'auth:get-token': NativeApi['auth']['getToken'];
  'auth:set-token': NativeApi['auth']['setToken'];
  'auth:clear-token': NativeApi['auth']['clearToken'];
  'shell:open-external': NativeApi['shell']['openExternal'];
  'support:open': NativeApi['support']['open'];
  'updater:check': NativeApi['updater']['check'];
  'updater:install': NativeApi['updater']['install'];
  'deep-link:take-pending': NativeApi['deepLink']['takePending'];
  'oauth:open-loopback': NativeApi['oauth']['openLoopback'];
  'backend:request': NativeApi['backend']['request'];
  'backend:upload': NativeApi['backend']['upload'];
  'drive:request': NativeApi['drive']['request'];
  'local:ensure': NativeApi['local']['ensureLocal'];
  'local:drive-info': NativeApi['local']['driveInfo'];
  'local:retire-allowlist': NativeApi['local']['retireAllowlist'];
  'local:set-person': NativeApi['local']['setPerson'];
  'local:stop': NativeApi['local']['stopLocal'];
  'product-tools:ensure': NativeApi['productTools']['ensure'];
  'product-tools:set-workspace': NativeApi['productTools']['setWorkspace'];
  'product-tools:set-project': NativeApi['productTools']['setProject'];
  'automation-approval:answer': (answer: ToolApprovalAnswer) => Promise<void>;
  'projects:connect-folder': NativeApi['projects']['connectFolder'];
  'projects:disconnect-folder': NativeApi['projects']['disconnectFolder'];
  'projects:connected-folder': NativeApi['projects']['connectedFolder'];
  'projects:folder-files': NativeApi['projects']['folderFiles'];
  'terminal:open': NativeApi['terminal']['open'];
  'terminal:write': NativeApi['terminal']['write'];
  'terminal:resize': NativeApi['terminal']['resize'];
  'terminal:close': NativeApi['terminal']['close'];
  'terminal:pick-folder': NativeApi['terminal']['pickFolder'];
  'terminal:list': NativeApi['terminal']['list'];
  'terminal:snapshot': NativeApi['terminal']['snapshot'];
  'terminal:rename': NativeApi['terminal']['rename'];
  'login-item:read': NativeApi['loginItem']['read'];
  'login-item:set': NativeApi['loginItem']['set'];
}

/** What the page tells the host without waiting for an answer. */
export interface BridgeMessages {
  'deep-link:heard': string;
  'analytics:send': AnalyticsMessage;
  'backend:stream': StreamStart<BackendRequest>;
  'backend:stream-cancel': StreamCancel;
  'drive:stream': StreamStart<DriveRequest>;
  'drive:stream-cancel': StreamCancel;
}

/** What the host tells a page unasked. The frames of a stream have a channel of their own: `replyChannel`. */
export interface BridgePushes {
  'window:full-screen': boolean;
  /** Whether a graphics chip draws the window. */
  'window:graphics-chip': boolean;
  'deep-link:link': string;
  'updater:update-available': string;
  'events:data-refresh': string;
  'events:file-download': FileDownload;
  'events:runner-ready': number;
  'events:runner-down': RunnerDownReason;
  'terminal:data': TerminalDataPayload;
  'terminal:exit': TerminalExitPayload;
  'automation-approval:request': ToolApprovalPrompt;
  'automation-approval:dismiss': string;
}

/** Whose answer is streamed: the hosted service's or the local runtime's. */
export type StreamFamily = 'backend' | 'drive';

export const replyChannel = (family: StreamFamily, id: string) => `${family}:stream:${id}`;

/**
 * Of an error that the host throws, Electron passes on only the message. So refusals travel as data.
 * See https://github.com/electron/electron/issues/24427.
 */
export type Reply<T> = { ok: true; value: T } | { ok: false; error: { name: string; message: string } };

/** The bridge object as the page's world receives it: each call answers a reply instead of rejecting. */
export type Bridged<Api> = {
  [Key in keyof Api]: Api[Key] extends (...args: infer Args) => Promise<infer Value>
    ? (...args: Args) => Promise<Reply<Value>>
    : Api[Key] extends string | ((...args: never[]) => unknown)
      ? Api[Key]
      : Bridged<Api[Key]>;
};
