import type { CliModelInfo } from '@orvelle/runner-protocol/local-api.ts';
import type { SpokenChars, TokenUsage } from '@orvelle/runner-protocol/run-events.ts';

/** A CLI that was found, with the environment and the folder that it runs in. Aborting `signal` ends it. */
export interface Cli {
  path: string;
  /** Arguments that come before all others. If `path` is an interpreter, this is its script. */
  leadingArgs: string[];
  env: NodeJS.ProcessEnv;
  /** The folder of its sign-in and histories, unless those are this computer's account's. */
  home?: string;
  cwd: string;
  signal?: AbortSignal;
}

/** `args` holds no secret, since other accounts on the machine can read it. */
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
  /** The CLI must keep nothing of this turn. */
  ephemeral?: boolean;
}

export interface Sink {
  /** Told as soon as the conversation is open. If it was to be resumed, that has succeeded. */
  conversation(id: string): void;
  text(type: 'delta' | 'reasoning', text: string): void;
  /** The CLI asks its model again, which will say anew what is `withdrawn`. */
  retry(withdrawn: SpokenChars): void;
  /** A tool of one of the turn's servers is named "mcp__<server>__<tool>". */
  toolStarted(callId: string, name: string, input: unknown): void;
  toolEnded(callId: string, outcome: { failed: boolean; text: string }): void;
}

export interface Adapter {
  displayName: string;
  /** Its name on the PATH. */
  binary: string;
  readsPdf: boolean;
  /**
   * Whether a resumed conversation keeps the effort that was last chosen in it. Every CLI keeps the model.
   */
  keepsEffort: boolean;
  /**
   * Stops a managed install from updating itself, which would put the
   * new version into the person's own folders.
   */
  managedEnv: Record<string, string>;
  /**
   * The variables that name the folder of its sign-in, settings and histories. A work folder of their own is
   * not enough to part two people, since a CLI also lists what was asked in other folders.
   */
  homeVariables: string[];
  /** Must start no model and no sign-in. */
  isSignedIn(cli: Cli): Promise<boolean>;
  models(cli: Cli): Promise<CliModelInfo[]>;
  /**
   * The model to name when none was chosen. Only a CLI has this that, left to itself, may turn to a free model of
   * strangers although the person has models of their own.
   */
  defaultModel?(cli: Cli): Promise<string | undefined>;
  /** Plays one turn with the CLI's own tools off. Rejects when it fails or is cancelled. */
  run(cli: Cli, turn: Turn, sink: Sink): Promise<TokenUsage | undefined>;
  /**
   * The command for a terminal, with approval prompts off. What may not be an
   * argument goes into a file in `privateFolder`.
   */
  terminal(setup: Setup, privateFolder: string): Command;
}

/**
 * Counts what the model has said in an answer that its CLI may still withdraw. `settle` is called when the CLI
 * has taken the answer for good.
 */
export function createDraft(sink: Sink) {
  let said: SpokenChars = { delta: 0, reasoning: 0 };
  const settle = () => {
    said = { delta: 0, reasoning: 0 };
  };
  return {
    text(type: 'delta' | 'reasoning', text: string) {
      said[type] += text.length;
      sink.text(type, text);
    },
    settle,
    retry() {
      sink.retry(said);
      settle();
    },
  };
}

/** A flag with its value in one element, so that no value can be read as another flag. */
export const flag = (name: string, value: string | undefined) => (value ? [`${name}=${value}`] : []);

/** A tool's result, in any of the forms that the CLIs use. */
export type ResultContent = string | { text?: string }[] | null | undefined;

export const textOf = (content: ResultContent) =>
  Array.isArray(content) ? content.map(({ text }) => text ?? '').join('') : (content ?? '');
