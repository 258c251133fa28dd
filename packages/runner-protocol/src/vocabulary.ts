/** "default" leaves the level to the model and is never sent. A model may know levels that are not here. */
export const REASONING_EFFORTS = ['default', 'off', 'low', 'medium', 'high'] as const;

/** @public */
export type ReasoningEffort = (typeof REASONING_EFFORTS)[number];

/** The CLIs to which the service may dispatch a run: only those on which a run's limits can be enforced. */
export const CONNECTABLE_TOOL_IDS = ['claude-code', 'codex'] as const;

export const RUNNER_CLI_IDS: ReadonlySet<string> = new Set(CONNECTABLE_TOOL_IDS);
