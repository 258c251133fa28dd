// What the page and the local runtime say to each other under "/v1/". Stored chats are `StoredChatSession`.

/** The document from which the runtime composes its runs. It holds no secret. */
export interface StagedAppConfig {
  productId: string;
  productName: string;
  /** Whether what is kept on this device is kept apart by project. */
  projectScoped: boolean;
  /** Whether connected folders count. */
  projectsEnabled: boolean;
  defaultCli?: string;
  defaultModel?: string;
  /** For a run whose first choice can't be started. */
  fallbackCli?: string;
  fallbackModel?: string;
  maxChatsPerAgent?: number;
  mcpServerUrl?: string;
  instructions?: string;
  /** Added to the instructions of a run that has the product's tools. */
  toolsNudge?: string;
}

/** GET /v1/health */
export interface RuntimeHealth {
  ok: boolean;
  version: string;
  productId: string;
  productName: string;
  lifecycle: 'background' | 'app-scoped';
  configUnreadable: boolean;
}

/** The whole answer: the count is for the host. */
export interface RuntimeHealthAnswer extends RuntimeHealth {
  activeRuns: number;
}

export const AUTH_HEALTH_VALUES = ['healthy', 'needs-reauth', 'unknown'] as const;

export type AuthHealth = (typeof AUTH_HEALTH_VALUES)[number];

/** An entry of `tools` in GET /v1/tools: a connected CLI. */
export interface LocalCliTool {
  toolId: string;
  /** An `AuthHealth`, unchecked. */
  authHealth: string;
  images: boolean;
  documents: boolean;
}

/** An entry of `tools` in GET /v1/tools/catalog. */
export interface LocalCliCatalogEntry {
  toolId: string;
  displayName: string;
  installed: boolean;
  authenticated: boolean;
  connected: boolean;
  images: boolean;
  documents: boolean;
}

/** POST /v1/tools/:toolId/connect */
export type LocalCliConnectResult =
  | { status: 'connected'; authHealth: string }
  | { status: 'needs-login' }
  | { status: 'not-installed'; guidance?: string }
  | { status: 'failed'; reason: string };

export type LocalCliInstallResult =
  { status: 'installed' } | { status: 'user-managed'; path: string } | { status: 'failed'; reason: string };

/** A line of POST /v1/tools/:toolId/install. */
export type LocalInstallFrame =
  { type: 'install.progress'; line: string } | { type: 'install.result'; result: LocalCliInstallResult };

/** An entry of `models` in GET /v1/tools/:toolId/models. */
export interface CliModelInfo {
  id: string;
  name: string;
  recommended?: boolean;
  effortLevels?: string[];
  defaultEffort?: string;
  contextWindow?: number;
}

export interface LocalChatFile {
  dataUrl: string;
  mediaType: string;
  name?: string;
}

/** The body of POST /v1/chat: only the new turn, since the runtime keeps the conversation. */
export interface LocalChatRequest {
  namespace: string;
  sessionId: string;
  project?: string;
  prompt: string;
  /** The ids under which the window may store a snapshot of this turn. */
  userMessageId: string;
  assistantMessageId: string;
  modelKey?: string;
  cli: string;
  modelId?: string;
  effort?: string;
  images?: LocalChatFile[];
  /** Every file that is no image. */
  documents?: LocalChatFile[];
  /** By name. Only addresses on loopback. */
  mcpServers?: Record<string, { type: 'http'; url: string }>;
}

/** A line of POST /v1/chat. `isRunEvent` judges an `event`. */
export type LocalChatFrame =
  | { type: 'run.started'; runId: string }
  | { type: 'run.event'; runId: string; event: unknown }
  | { type: 'run.conversation'; runId: string; conversationId: string };

/** Sent beside `requestId` to POST /v1/runs/:runId/question. */
export type QuestionReply =
  { decision: 'answer'; answers: { question: string; answer: string | string[] }[] } | { decision: 'skip' };

/** The body of POST /v1/title, which answers `{ text: string | null }`. */
export interface TitleRequest {
  cli: string;
  modelId: string;
  effort?: string;
  prompt: string;
}

/** A value of `overrides` in GET and PUT /v1/task-overrides. */
export interface LocalTaskOverride {
  modelKey?: string;
  effort?: string;
}
