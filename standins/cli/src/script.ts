/** What the assistant does next. The fake CLI and the fake model play the same steps. */
export type Step =
  | { text: string; reasoning?: string }
  /** `tool` is "<server>__<tool>". The fake model also takes the name of one of a CLI's own tools. */
  | { tool: string; input: object | string }
  /** The model's API refuses, with this sentence. */
  | { refuse: string }
  /** Says no more. */
  | { hang: true };

/** What only the fake CLI can do. */
export type CliStep =
  | Step
  /** Waits until the test calls `release` with this name. */
  | { until: string }
  /** Ends in mid-turn, with this code. */
  | { exit: number }
  /** Says no more, and from here on only SIGKILL ends it. */
  | { stuck: true };

/** One start of the fake CLI, as it notes it. */
export interface CliStart {
  kind: 'probe' | 'turn' | 'title' | 'terminal';
  pid: number;
  args: string[];
  env: Record<string, string>;
  cwd: string;
  instructions: string;
  /** In a terminal, the last line. */
  prompt: string;
  /** The media types of the files that came inline. */
  files: string[];
  /** What its tool calls were answered. */
  results: string[];
}

export const words = (text: string) => text.split(/(?<= )/);
