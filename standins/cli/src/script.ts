/**
 * What the assistant does next. The fake CLI and the fake model play the same steps. With `fillsWindow`, the fake
 * model reports so many tokens that a CLI has to shorten the conversation.
 */
export type Step =
  | { text: string; reasoning?: string; fillsWindow?: boolean }
  /** `tool` is "<server>__<tool>". The fake model also takes the name of one of a CLI's own tools. */
  | { tool: string; input: object | string }
  /** The model's API refuses, with this sentence. With the `status` 401 it refuses everything. */
  | { refuse: string; status?: number }
  /** The connection to the model breaks after this text. A CLI then asks again, and gets the next step. */
  | { breakOff: string; reasoning?: string }
  /** Says nothing more, and never ends. */
  | { hang: true };

/** What only the fake CLI can do. */
export type CliStep =
  | Step
  /** Waits until the test calls `release` with this name. */
  | { until: string }
  /** The program ends in mid-turn, with this exit code. */
  | { exit: number }
  /** Says nothing more, and only SIGKILL still ends the program. */
  | { stuck: true };

/** What the fake CLI notes of one of its starts. */
export interface CliStart {
  kind: 'probe' | 'turn' | 'title' | 'terminal';
  pid: number;
  args: string[];
  env: Record<string, string>;
  cwd: string;
  instructions: string;
  /** The prompt of the turn, or in a terminal the last line that was typed. */
  prompt: string;
  /** The media types of the files that came inline. */
  files: string[];
  /** The answers that its tool calls got. */
  results: string[];
}

export const words = (text: string) => text.split(/(?<= )/);
