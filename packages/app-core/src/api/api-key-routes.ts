import type { Outlines } from './outline.ts';

/** What a key may use besides the plain routes: the assistant and the MCP server. */
export interface ApiKeyAccess {
  ai: boolean;
  mcp: boolean;
}

export interface ListedApiKey extends ApiKeyAccess {
  id: string;
  name?: string | null;
  prefix?: string | null;
  /** The first characters of the secret. */
  start?: string | null;
  enabled?: boolean | null;
  createdAt?: string | null;
  lastRequest?: string | null;
}

export interface ApiKeyRoutes {
  '/api-keys': {
    get: { answer: { apiKeys: ListedApiKey[] } };
    /** The answer holds the secret, this one time. Whoever reads it checks its shape. */
    post: { json: { name: string; ai?: true; mcp?: true }; answer: unknown };
  };
  '/api-keys/:id': { delete: object };
}

export const apiKeyAnswers = {
  '/api-keys': { apiKeys: [{ id: 'string', ai: 'boolean', mcp: 'boolean' }] },
} satisfies Outlines<ApiKeyRoutes>;
