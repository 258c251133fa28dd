import type { Outlines } from './outline.ts';

/** What a key may open beyond the plain routes. */
export interface ApiKeyAccess {
  ai: boolean;
  mcp: boolean;
}

export interface ListedApiKey extends ApiKeyAccess {
  id: string;
  name?: string | null;
  prefix: string | null;
  /** The first characters of the secret. */
  start: string | null;
  enabled?: boolean;
  createdAt: string | null;
  lastRequest: string | null;
}

export interface ApiKeyRoutes {
  '/api-keys': {
    get: { answer: { apiKeys: ListedApiKey[] } };
    /** Its reader checks the body: it holds the secret, this once. */
    post: { json: { name: string; ai?: true; mcp?: true }; answer: unknown };
  };
  '/api-keys/:id': { delete: object };
}

export const apiKeyAnswers = {
  '/api-keys': { apiKeys: [{ id: 'string', ai: 'boolean', mcp: 'boolean' }] },
} satisfies Outlines<ApiKeyRoutes>;
