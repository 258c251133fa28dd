import type { BackendRequest } from './backend.ts';

/** A call to the local runtime: a path under /v1/, with the runtime's bearer among the headers. */
export type DriveRequest = BackendRequest;

export type DriveInfo = { running: false } | { running: true; token: string };

export type RunnerDownReason = 'stopped' | 'retired-while-idle';

export interface EnsureOptions {
  /** Mints the tools' session anew instead of keeping the one that is served. */
  fresh?: boolean;
}

export interface ServedAppTools {
  url: string;
  name: string;
  project: string | null;
}

/** Asks one window to approve a held change. The dialog checks `request` before it shows any of it. */
export interface ToolApprovalPrompt {
  id: string;
  request: { action: string } & Record<string, unknown>;
}

export interface ToolApprovalAnswer {
  id: string;
  allow: boolean;
}

/** What a folder holds or controls that no agent may be given. */
type ProtectedFolderClass =
  | 'APP_DATA'
  | 'CODEX_CREDENTIALS'
  | 'GROK_CREDENTIALS'
  | 'OPENCODE_CREDENTIALS'
  | 'CREDENTIAL_STORE'
  | 'HOME_SENSITIVE'
  | 'LOCAL_DATA'
  | 'PERSISTENCE'
  | 'RUNTIME_IDENTITY'
  | 'SECRETS';

export type ConnectedFolderErrorCode =
  ProtectedFolderClass | 'UNAVAILABLE' | 'UNCHECKABLE' | 'UNUSABLE' | 'REFUSED';

export interface FolderRefusal {
  ok: false;
  code: ConnectedFolderErrorCode;
}

/** Null when the person cancelled the dialog. */
export type ConnectedFolderResult = { ok: true; path: string } | FolderRefusal | null;

export interface FolderPick {
  /** The handle that a terminal is opened with; the path is for display only. */
  id: string;
  path: string;
}

export interface TerminalOpenRequest {
  cli: string;
  cols: number;
  rows: number;
  folderId?: string;
  modelId?: string;
  project?: string;
}

export interface TerminalSessionRow {
  sessionId: string;
  cli: string;
  workspaceKey: string;
  title: string;
  live: boolean;
  exitCode: number | null;
}

export interface TerminalDataPayload {
  sessionId: string;
  data: string;
  /** True for a snapshot, which repeats all that was printed before it. */
  isSnapshot?: boolean;
}

export interface TerminalExitPayload {
  sessionId: string;
  exitCode: number;
}
