import type {
  ConnectedFolderResult,
  DriveInfo,
  DriveRequest,
  EnsureOptions,
  FolderPick,
  FolderRefusal,
  RunnerDownReason,
  ServedAppTools,
  TerminalDataPayload,
  TerminalExitPayload,
  TerminalOpenRequest,
  TerminalSessionRow,
  ToolApprovalPrompt,
} from './payloads/agents.ts';
import type { BackendRequest, BackendResponse, BackendUpload, StreamHandlers } from './payloads/backend.ts';
import type {
  AnalyticsMessage,
  FileDownload,
  LoginItem,
  LoginItemState,
  OAuthLoopbackAddress,
  OAuthLoopbackCopy,
  SupportIdentity,
  UpdateCheckResult,
} from './payloads/desktop.ts';

/** Listens from the moment it returns, and answers the function that stops listening. */
export type Subscribe<Payload> = (callback: (payload: Payload) => void) => () => void;

/** Answers the function that aborts the call; after that no handler is called. */
export type OpenStream<Request> = (init: Request, handlers: StreamHandlers) => () => void;

/** All that the page can ask of the host. */
export interface NativeApi {
  platform: 'darwin' | 'win32' | 'linux';
  windowChrome: {
    /** Calls back at once with the present state, then at each change. */
    onFullScreenChange: Subscribe<boolean>;
  };
  auth: {
    getToken(): Promise<string | null>;
    setToken(token: string): Promise<void>;
    clearToken(): Promise<void>;
  };
  shell: {
    openExternal(url: string): Promise<void>;
  };
  analytics: {
    send(message: AnalyticsMessage): void;
  };
  support: {
    open(identity: SupportIdentity | null): Promise<void>;
  };
  updater: {
    check(): Promise<UpdateCheckResult>;
    install(): Promise<boolean>;
    onUpdateAvailable: Subscribe<string>;
  };
  deepLink: {
    takePending(): Promise<string[]>;
    onLink: Subscribe<string>;
  };
  oauth: {
    openLoopback(copy: OAuthLoopbackCopy): Promise<OAuthLoopbackAddress>;
  };
  backend: {
    /** The API base that the host calls. */
    apiUrl?: string;
    request(init: BackendRequest): Promise<BackendResponse>;
    upload(init: BackendUpload): Promise<BackendResponse>;
    stream: OpenStream<BackendRequest>;
  };

  // From here to `terminal`, every call is refused while the agent layer is off.
  drive: {
    request(init: DriveRequest): Promise<BackendResponse>;
    stream: OpenStream<DriveRequest>;
  };
  local: {
    ensureLocal(productId: string, appConfigJson: string): Promise<void>;
    driveInfo(): Promise<DriveInfo>;
    retireAllowlist(): Promise<'retired' | 'absent'>;
    /** Terminals belong to whoever was signed in when they ran: another id ends them all. */
    setPerson(userId: string): Promise<void>;
    stopLocal(): Promise<void>;
  };
  productTools: {
    ensure(options?: EnsureOptions): Promise<ServedAppTools | null>;
    setProject(projectId: string | null): Promise<void>;
    /** Tool sessions are bound to the workspace they were minted in: another key asks for fresh ones. */
    setWorkspace(workspaceKey: string): Promise<void>;
  };
  automationApproval: {
    onRequest: Subscribe<ToolApprovalPrompt>;
    onDismiss: Subscribe<string>;
    answer(id: string, allow: boolean): Promise<void>;
  };
  projects: {
    connectFolder(projectId: string): Promise<ConnectedFolderResult>;
    disconnectFolder(projectId: string): Promise<{ ok: true } | FolderRefusal>;
    connectedFolder(projectId: string): Promise<{ path: string | null }>;
    folderFiles(projectId: string, query: string): Promise<string[]>;
  };
  terminal: {
    open(request: TerminalOpenRequest): Promise<string>;
    write(sessionId: string, data: string): Promise<void>;
    resize(sessionId: string, cols: number, rows: number): Promise<void>;
    close(sessionId: string): Promise<void>;
    pickFolder(): Promise<FolderPick | null>;
    list(): Promise<TerminalSessionRow[]>;
    snapshot(sessionId: string): Promise<string>;
    rename(sessionId: string, title: string): Promise<void>;
    onData: Subscribe<TerminalDataPayload>;
    onExit: Subscribe<TerminalExitPayload>;
  };

  /** These calls exist on macOS and Windows only. */
  loginItem: {
    read(item: LoginItem): Promise<LoginItemState>;
    set(item: LoginItem, enable: boolean): Promise<LoginItemState>;
  };
  events: {
    /** Hears the runtime's process id. */
    onRunnerReady: Subscribe<number>;
    onRunnerDown: Subscribe<RunnerDownReason>;
    /** Hears the name of a domain whose data a tool has changed. */
    onDataRefresh: Subscribe<string>;
    onFileDownload: Subscribe<FileDownload>;
  };
}
