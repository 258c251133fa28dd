// The blocks of `config` whose values another deployment would choose differently, so that readers
// are compiled against every value they must handle.

export interface Switch {
  enabled: boolean;
}

export type DeepReadonly<T> = T extends object ? { readonly [Key in keyof T]: DeepReadonly<T[Key]> } : T;

export type ThemePreference = 'light' | 'dark' | 'system';

export interface ThemeConfig {
  default: ThemePreference;
  switcher: boolean;
  options: ThemePreference[];
  background: string;
}

export interface TenancyConfig {
  multiTenant: boolean;
  organizationLimit?: number;
  sharedIntegrations: boolean;
  defaultOrganizationName?: string;
}

export interface AnalyticsConfig {
  activationEvent: string;
  google?: { measurementId: string };
  /** Without a key there is no product analytics at all. */
  posthog?: {
    publicKey: string;
    host: string;
    uiHost: string;
    proxyPath: string;
    sessionReplay: boolean;
    surveys: boolean;
  };
  enableInDev?: boolean;
}

interface CurrencyRow {
  symbol: string;
  name: string;
  code: string;
  place: 'left' | 'right';
  /** Whether a blank stands between symbol and amount. */
  space: boolean;
}

export interface CurrencyConfig {
  base: string;
  list: [CurrencyRow, ...CurrencyRow[]];
  countryMap: { default: string; [country: string]: string };
}

interface CliModel {
  model: string;
  effort?: string;
}

export interface AiConfig {
  enabled: boolean;
  /** The web's AI surfaces; the desktop never gates its own on it. */
  webUi: boolean;
  builtin: boolean;
  /** Absent: all built-in models are offered. */
  builtinModels?: string[];
  byok: boolean;
  defaults: { model?: string; effort?: string };
  /** The models that name a conversation. A CLI without a row is not asked. */
  titles: { builtin: string; byok: Record<string, string>; cli: Record<string, CliModel> };
  /** Models pinned for new terminal sessions; an empty model is no pin. */
  terminals: { cli: Record<string, CliModel> };
  userAutomations: boolean;
  chats: { cap: number; apiKeyCap: number };
  chat: { suggestions: string[] };
  integrations: { genericConnectors: boolean };
  /** On unless exactly false. */
  webSearch?: Switch;
}
