// Types for the parts of `config` that another deployment may set differently. They make the compiler hold
// readers to every possible value, and not only to the one that is set here.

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
  model?: string;
  effort?: string;
}

export interface AiConfig {
  enabled: boolean;
  /** Whether the website shows its AI features. The desktop application does not ask this for its own. */
  webUi: boolean;
  builtin: boolean;
  /** The built-in models on offer: all of them, when this is missing. */
  builtinModels?: string[];
  byok: boolean;
  defaults: { model?: string; effort?: string };
  /**
   * The models that find a title for a conversation. A CLI without a row is not asked for one, and one without
   * a model asks the conversation's own.
   */
  titles: { builtin: string; byok: Record<string, string>; cli: Record<string, CliModel> };
  /** The model that a CLI starts with in a new terminal. An empty name leaves the choice to the CLI. */
  terminals: { cli: Record<string, CliModel> };
  userAutomations: boolean;
  chats: { cap: number; apiKeyCap: number };
  chat: { suggestions: string[] };
  integrations: { genericConnectors: boolean };
  /** On unless exactly false. */
  webSearch?: Switch;
}
