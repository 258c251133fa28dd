import type { AgentsConfig } from './agents-policy.ts';
import type {
  AiConfig,
  AnalyticsConfig,
  CurrencyConfig,
  DeepReadonly,
  Switch,
  TenancyConfig,
  ThemeConfig,
} from './config-types.ts';
import { desktopConfig } from './desktop.ts';
import { mobileConfig } from './mobile.ts';
import { product } from './product.ts';
import { routes } from './routes.ts';
import { supportConfig } from './support.ts';

const tenancy: TenancyConfig = {
  multiTenant: true,
  organizationLimit: 10,
  sharedIntegrations: false,
  defaultOrganizationName: 'Personal',
};

const theme: ThemeConfig = {
  default: 'system',
  switcher: true,
  options: ['light', 'dark', 'system'],
  background: 'staticLightRays',
};

const analytics: AnalyticsConfig = {
  activationEvent: 'holding_created',
  google: { measurementId: product.analytics.webMeasurementId },
  posthog: {
    publicKey: product.analytics.publicKey,
    host: product.analytics.host,
    uiHost: product.analytics.uiHost,
    proxyPath: '/ingest',
    sessionReplay: true,
    surveys: false,
  },
};

const currency: CurrencyConfig = {
  base: 'USD',
  list: [{ symbol: '$', name: 'US Dollar', code: 'USD', place: 'left', space: false }],
  countryMap: { default: 'USD' },
};

const agents: AgentsConfig = {
  markdown: false,
  apiCatalog: true,
  crawlers: {
    namedGroups: true,
    search: true,
    userFetch: true,
    training: true,
    contentSignals: { search: 'yes', aiInput: 'yes', aiTrain: 'unset' },
  },
};

const houseModel = 'z-ai/glm-5.3-flash';

const ai: AiConfig = {
  enabled: true,
  webUi: true,
  builtin: true,
  builtinModels: [houseModel],
  byok: true,
  defaults: { model: houseModel, effort: 'high' },
  titles: {
    builtin: houseModel,
    byok: {
      openrouter: 'z-ai/glm-5.3-flash',
      anthropic: 'claude-haiku-5-5',
      openai: 'gpt-6-luna',
      google: 'gemini-3.5-flash-lite',
    },
    cli: {
      'claude-code': { model: 'haiku' },
      codex: { model: 'gpt-6-luna', effort: 'none' },
      grok: { effort: 'low' },
      opencode: { effort: 'low' },
    },
  },
  terminals: { cli: {} },
  userAutomations: false,
  chats: { cap: 20, apiKeyCap: 20 },
  chat: {
    suggestions: [
      'I own an apartment worth 350k',
      'Here is a screenshot of my brokerage',
      'I bought 0.5 BTC last week',
    ],
  },
  integrations: { genericConnectors: true },
};

const authored = {
  siteName: product.name,
  fullSiteName: product.name,
  domain: product.domain,
  baseUrl: product.webOrigin,
  indexable: true,
  logo: { main: '/images/mark.svg', square: '/images/mark.svg' },
  builtWith: { founderName: product.founderName },
  /** The addresses of development servers. Pass them through `committedOriginsFor` before you trust one. */
  origins: ['http://localhost:3000', 'http://localhost:5173'],
  waitlist: false,
  tenancy,
  projects: { enabled: false, seedDefault: true },
  theme,
  business: product.business,
  cookieBanner: 'auto',
  consentPolicy: 'gdpr-and-unknown',
  auth: { socialProviders: ['google'] },
  social: {},
  assistantListings: [{ id: 'chatgpt', label: 'ChatGPT', url: product.assistantListingUrl }],
  email: {
    provider: 'ses',
    limitPerSecond: 3,
    senders: {
      transactional: { email: product.noReplyEmail, senderName: product.name },
      marketing: {
        email: product.marketingEmail,
        senderName: product.name,
        signatureName: product.signatureName,
      },
      support: { email: product.supportEmail, senderName: `${product.name} Support` },
    },
    inactiveEmailSchedule: [7, 30, 90],
    tracking: { enabled: true, retentionDays: 90 },
  },
  storage: { enabled: true, provider: 's3', maxFileSizeMB: 5, dailyUploadLimit: 20 },
  payment: {
    enabled: true,
    provider: 'stripe',
    bannedCountries: ['BY', 'CU', 'IR', 'KP', 'RU', 'SY'],
    blockedBillingCountries: ['GB', 'IM', 'JE', 'GG'],
    blockedBillingSince: '2026-11-02',
    mobile: { enabled: false },
  },
  sms: { enabled: false },
  newsletter: { enabled: false },
  apiKeys: { enabled: true, prefix: product.apiKeyPrefix, maxKeysPerUser: 10, maxCreatesPerDay: 20 },
  apiDocs: true,
  performanceMonitor: { enabled: false },
  /** Live updates are on unless this says false, also when the block is missing. */
  liveUpdates: { enabled: true } as Switch | undefined,
  observability: {
    posthog: { publicKey: product.analytics.publicKey, host: product.analytics.host, llmContent: false },
  },
  analytics,
  notifications: {
    enabled: true,
    maxPerUser: 100,
    cleanupDays: 30,
    dropdownCharLimit: 100,
    pollIntervalMs: 30_000,
    fetchCooldownMs: 10_000,
    broadcastConcurrency: 5,
  },
  banner: { marketing: false, dashboard: false },
  adminNotifications: { enabled: true },
  feedback: { enabled: true },
  captcha: { enabled: false },
  support: supportConfig,
  currency,
  content: {
    sections: [
      { slug: 'blog', template: 'article' },
      { slug: 'alternatives', template: 'alternatives' },
      { slug: 'compare', template: 'compare' },
    ],
    redirects: [],
    defaults: {
      postsPerPage: 15,
      relatedCount: 3,
      imagePosition: 'before-first-h2',
      viewTracking: { enabled: true, dedupWindowHours: 24 },
    },
  },
  contentApi: { enabled: false },
  docs: { enabled: false, url: '/docs', contentDir: 'content/docs' },
  agents,
  ai,
  desktop: desktopConfig,
  mobile: mobileConfig,
  mcpServer: { enabled: true, apps: true },
  revenueSharing: { enabled: false },
  seo: {
    description: 'Know what you own and owe, to the cent.',
    foundingDate: '2026-01-01',
    preferredSource: { enabled: false },
  },
  routes,
};

export type AppConfig = DeepReadonly<typeof authored>;

/**
 * The same record in every process, in this application and on the website, so some of its blocks are only
 * read there.
 */
export const config: AppConfig = authored;
