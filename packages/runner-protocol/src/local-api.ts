// What the page and the local runtime say to each other under "/v1/". Conversations travel as
// `StoredChatSession`.

/** The configuration from which the runtime starts its runs. It holds no secret. */
export interface StagedAppConfig {
  productId: string;
  productName: string;
  /** Whether each project has stored data of its own on this device. */
  projectScoped: boolean;
  /** Whether agents may work in the folder that is connected to a project. */
  projectsEnabled: boolean;
  /** Marks the person's own work folder. Absent for the person who has the first one. */
  workOwner?: string;
  /**
   * Names the folder in which the CLIs keep the person's sign-ins and histories. Absent for the person who
   * shares those of this computer's account.
   */
  cliOwner?: string;
  defaultCli?: string;
  defaultModel?: string;
  /** What a run uses when its first choice can't be started. */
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

/** The whole answer of GET /v1/health. Only the host gets to see the number of runs. */
export interface RuntimeHealthAnswer extends RuntimeHealth {
  activeRuns: number;
}

export const AUTH_HEALTH_VALUES = ['healthy', 'needs-reauth', 'unknown'] as const;

export type AuthHealth = (typeof AUTH_HEALTH_VALUES)[number];

/** An entry of `tools` in GET /v1/tools: a connected CLI. */
export interface LocalCliTool {
  toolId: string;
  /** Meant to be an `AuthHealth`, but not checked. */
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
  /** It says that it is signed out, or its account has refused it. */
  signedOut?: boolean;
  /**
   * Only a terminal of this application signs in to it. It was installed here and is on no PATH, or its
   * sign-ins are kept apart from those of another person.
   */
  managed?: boolean;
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
  /**
   * The ids that the window gives to this message and to its answer, should it store them before the runtime
   * does.
   */
  userMessageId: string;
  assistantMessageId: string;
  modelKey?: string;
  cli: string;
  modelId?: string;
  effort?: string;
  images?: LocalChatFile[];
  /** All files that are not images. */
  documents?: LocalChatFile[];
  /** The servers with tools, by name. Only loopback addresses are accepted. */
  mcpServers?: Record<string, { type: 'http'; url: string }>;
}

/** One line of the answer to POST /v1/chat. Its `event` is unchecked: ask `isRunEvent`. */
export type LocalChatFrame =
  | { type: 'run.started'; runId: string }
  | { type: 'run.event'; runId: string; event: unknown }
  | { type: 'run.conversation'; runId: string; conversationId: string };

/** The person's answer, which goes to POST /v1/runs/:runId/question together with the `requestId`. */
export type QuestionReply =
  { decision: 'answer'; answers: { question: string; answer: string | string[] }[] } | { decision: 'skip' };

/** The body of POST /v1/title, which answers `{ text: string | null }`. */
export interface TitleRequest {
  cli: string;
  modelId?: string;
  effort?: string;
  prompt: string;
}

/** A value of `overrides` in GET and PUT /v1/task-overrides. */
export interface LocalTaskOverride {
  modelKey?: string;
  effort?: string;
}
