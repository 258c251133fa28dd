import type { Outlines } from './outline.ts';

export const MAX_LABEL_CHARS = 100;

export type IntegrationKind = 'mcp' | 'api';
export type IntegrationScope = 'user' | 'project' | 'organization';

/** What a person types in to connect a service. It is only ever sent: no answer holds it. */
export type Credentials = Readonly<Record<string, string>>;

interface IntegrationCredentialField {
  key: string;
  label: string;
  /** The type of the input that it is typed into, such as "password" or "url". */
  type: string;
  required: boolean;
}

export interface IntegrationCatalogEntry {
  id: string;
  name: string;
  description: string;
  kind: IntegrationKind;
  /** "oauth" for a sign-in, "none" where nothing is needed, and anything else for a key that is pasted. */
  auth: { method: string };
  credentials: readonly IntegrationCredentialField[];
  connectableScopes: readonly IntegrationScope[];
}

export interface IntegrationConnection {
  id: string;
  /** The entry of the catalogue that this connects. A newer catalogue may no longer have it. */
  integrationId: string;
  label: string;
  scope: IntegrationScope;
  identity?: string | null;
  /** Missing until the connection has been tested. */
  health?: { status: string; checkedAt: string } | null;
  connectedBy?: string | null;
  /** Only an MCP server has tools. */
  toolCount?: number | null;
  canManage: boolean;
  connectorLeft: boolean;
}

export interface IntegrationValidation {
  checked: boolean;
  ok: boolean;
  /** "generic" when the test showed no more than that the service answers. */
  probe?: string;
  /** "auth" when the service refused the credential. */
  verdict?: string;
  reason?: 'refused' | 'unreachable';
  error?: string;
  identity?: string;
}

export interface NewConnection {
  label: string;
  credentials: Credentials;
  scope: IntegrationScope;
}

/** A member that is left out stays as it is. `credentials` replace the stored ones as a whole. */
export type ConnectionPatch = Partial<Pick<NewConnection, 'label' | 'credentials'>>;

export const OAUTH_OUTCOMES = [
  'connected',
  'error',
  'not_configured',
  'limit',
  'placement_forbidden',
  'placement_left',
] as const;

export type OAuthOutcome = (typeof OAUTH_OUTCOMES)[number];

export interface OAuthLoopback {
  port: number;
  nonce: string;
}

type InProject = { projectId?: string };
type OneConnection = { integration: IntegrationConnection };
type HandoffRequest = {
  scope: IntegrationScope;
  surface?: string;
  redirect?: string;
  loopback?: OAuthLoopback;
};

export interface IntegrationRoutes {
  '/ai/integrations': {
    get: { query: InProject; answer: { integrations: IntegrationConnection[] } };
    post: { json: NewConnection & InProject & { integrationId: string }; answer: OneConnection };
  };
  '/ai/integrations/catalog': {
    get: { query: { surface: string }; answer: { catalog: IntegrationCatalogEntry[] } };
  };
  '/ai/integrations/validate': {
    post: { json: { integrationId: string; credentials: Credentials }; answer: IntegrationValidation };
  };
  '/ai/integrations/:id': {
    patch: { query: InProject; json: ConnectionPatch; answer: OneConnection };
    delete: { query: InProject; answer: unknown };
  };
  '/ai/integrations/:id/health': { post: { query: InProject; answer: OneConnection } };
  '/ai/integrations/oauth/status': {
    get: { query: InProject; answer: { connected: Record<string, boolean> } };
  };
  '/ai/integrations/oauth/:provider/handoff': {
    post: { json: HandoffRequest & InProject; answer: { startUrl: string; pollId: string } };
  };
  '/ai/integrations/oauth/:provider/handoff/poll': {
    post: { json: { pollId: string }; answer: { status: string; code?: string } };
  };
  '/ai/integrations/oauth/:provider/handoff/complete': {
    post: { json: { code: string }; answer: { outcome: OAuthOutcome } };
  };
}

export const integrationAnswers = {
  '/ai/integrations': {
    integrations: [
      {
        id: 'string',
        integrationId: 'string',
        label: 'string',
        scope: 'string',
        canManage: 'boolean',
        connectorLeft: 'boolean',
        'health?': { status: 'string', checkedAt: 'string' },
      },
    ],
  },
  '/ai/integrations/catalog': {
    catalog: [
      {
        id: 'string',
        name: 'string',
        description: 'string',
        kind: 'string',
        auth: { method: 'string' },
        credentials: [{ key: 'string', label: 'string', type: 'string', required: 'boolean' }],
        connectableScopes: ['string'],
      },
    ],
  },
  'POST /ai/integrations/validate': { checked: 'boolean', ok: 'boolean', 'error?': 'string' },
  '/ai/integrations/oauth/status': { connected: 'object' },
} satisfies Outlines<IntegrationRoutes>;
