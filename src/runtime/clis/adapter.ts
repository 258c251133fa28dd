import type { CliModelInfo } from '@orvelle/runner-protocol/local-api.ts';
import type { TokenUsage } from '@orvelle/runner-protocol/run-events.ts';

/** A program that was found, with what it runs in. Aborting ends it. */
export interface Cli {
  path: string;
  /** Come before all others: the script, where `path` is its interpreter. */
  leadingArgs: string[];
  env: NodeJS.ProcessEnv;
  cwd: string;
  signal?: AbortSignal;
}

/** No secret is among `args`: other accounts can read them. */
export interface Command {
  args: string[];
  env?: Record<string, string>;
}

export interface McpServer {
  name: string;
  url: string;
  timeoutMs: number;
}

interface Setup {
  instructions: string;
  servers: McpServer[];
  model?: string;
}

export interface InlineFile {
  name: string;
  mediaType: string;
  base64: string;
}

export interface Turn extends Setup {
  prompt: string;
  effort?: string;
  /** The CLI's own id of the conversation to resume. */
  conversationId?: string;
  /** Images, and PDFs where the CLI reads them. */
  files?: InlineFile[];
  /** The CLI is to keep nothing of this turn. */
  ephemeral?: boolean;
}

export interface Sink {
  /** The conversation is open: a resume has succeeded by now. */
  conversation(id: string): void;
  text(type: 'delta' | 'reasoning', text: string): void;
  /** Our tools are named "mcp__<server>__<tool>". */
  toolStarted(callId: string, name: string, input: unknown): void;
  toolEnded(callId: string, outcome: { failed: boolean; text: string }): void;
}

export interface Adapter {
  displayName: string;
  /** Its name on the PATH. */
  binary: string;
  readsPdf: boolean;
  /** Whether a resumed conversation stays at the effort that it last had. All stay on their model. */
  keepsEffort: boolean;
  /** Keeps a managed install from updating itself into the person's own folders. */
  managedEnv: Record<string, string>;
  /** Starts no model run and no sign-in. */
  isSignedIn(cli: Cli): Promise<boolean>;
  models(cli: Cli): Promise<CliModelInfo[]>;
  /** Plays one turn with the CLI's own tools off. Rejects when it fails or is cancelled. */
  run(cli: Cli, turn: Turn, sink: Sink): Promise<TokenUsage | undefined>;
  /** The interactive command, with approval prompts off. `privateFolder` takes what may not be an argument. */
  terminal(setup: Setup, privateFolder: string): Command;
}

/** A flag with its value in one element, so that no value can be read as another flag. */
export const flag = (name: string, value: string | undefined) => (value ? [`${name}=${value}`] : []);

/** A tool's result, as all of them pass it on. */
export type ResultContent = string | { text?: string }[] | null | undefined;

export const textOf = (content: ResultContent) =>
  Array.isArray(content) ? content.map(({ text }) => text ?? '').join('') : (content ?? '');
