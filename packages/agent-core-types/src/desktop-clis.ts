/** What a person may run on their own machine, in display order. Wider than what the service may dispatch. */
export const DESKTOP_CLI_IDS = ['claude-code', 'codex', 'grok', 'opencode'] as const;

export type DesktopCliId = (typeof DESKTOP_CLI_IDS)[number];

export const isDesktopCliId = (value: unknown): value is DesktopCliId =>
  DESKTOP_CLI_IDS.some((id) => id === value);

/** The desktop has one runtime, so the device in its runner keys is always this. */
export const LOCAL_DEVICE_ID = 'local';
