/** What a person may run on their own machine, in display order. Wider than what the service may dispatch. */
export const DESKTOP_CLI_IDS = ['claude-code', 'codex', 'grok', 'opencode'] as const;

export type DesktopCliId = (typeof DESKTOP_CLI_IDS)[number];

export const isDesktopCliId = (value: unknown): value is DesktopCliId =>
  DESKTOP_CLI_IDS.some((id) => id === value);

/** The desktop has one runtime, so the device in its runner keys is always this. */
export const LOCAL_DEVICE_ID = 'local';

/** Part of the runtime's identity, and the name of the folders that hold the person's work: never change it. */
export const RUNTIME_PRODUCT_ID = 'agent';

export interface CliMeta {
  name: string;
  /** Whether its sign-in takes pasted input. */
  supportsLoginPaste: boolean;
  effort: { supported: boolean; canDisable: boolean };
}

export const DESKTOP_CLI_META: Readonly<Record<DesktopCliId, CliMeta>> = {
  'claude-code': {
    name: 'Claude Code',
    supportsLoginPaste: true,
    effort: { supported: true, canDisable: true },
  },
  codex: { name: 'Codex', supportsLoginPaste: false, effort: { supported: true, canDisable: false } },
  grok: { name: 'Grok', supportsLoginPaste: false, effort: { supported: true, canDisable: false } },
  opencode: { name: 'OpenCode', supportsLoginPaste: false, effort: { supported: true, canDisable: false } },
};

/** @public */
export const DESKTOP_CLIS = DESKTOP_CLI_IDS.map((id) => ({ id, ...DESKTOP_CLI_META[id] }));

/** Of the CLIs to which the service may dispatch. @public */
export const RUNNER_CLI_META = {
  'claude-code': DESKTOP_CLI_META['claude-code'],
  codex: DESKTOP_CLI_META.codex,
};

/** An id that is none of ours stands for itself. */
export const desktopCliName = (toolId: string) =>
  isDesktopCliId(toolId) ? DESKTOP_CLI_META[toolId].name : toolId;
