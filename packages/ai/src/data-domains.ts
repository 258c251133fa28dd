/** Coarse on purpose: a screen reads a whole list again, since a tool's change may have landed only in part. */
export const WORKSPACE_DATA_DOMAINS = [
  'automations',
  'integrations',
  'ai-settings',
  'projects',
  'wealth',
] as const;

export type WorkspaceDataDomain = (typeof WORKSPACE_DATA_DOMAINS)[number];

export const refreshDomainOf = (value: unknown): WorkspaceDataDomain | null =>
  WORKSPACE_DATA_DOMAINS.find((domain) => domain === value) ?? null;
