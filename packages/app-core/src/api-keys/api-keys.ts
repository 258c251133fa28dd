import { isRecord, textOf } from '@orvelle/utils/helpers/records.ts';
import type { ApiKeyAccess, ListedApiKey } from '../api/api-key-routes.ts';
import type { ApiClient } from '../api/api-routes.ts';
import { readAnswer } from '../api/read-answer.ts';
import { settleWrite } from '../api/settle-write.ts';

const UNNAMED_KEY = 'API Key';

/** A key as the list shows it. Of the secret it holds only the masked start. */
export interface ApiKeyRow extends ApiKeyAccess {
  id: string;
  name: string;
  keyPrefix: string;
  createdAt: string | null;
  lastUsedAt: string | null;
  enabled: boolean;
}

type Ceiling = { outcome: 'limit' | 'daily_limit'; max: number };

export type ApiKeyCreateOutcome =
  | { outcome: 'created'; key: string; keyPrefix: string; name: string }
  | Ceiling
  | { outcome: 'refused'; message: string }
  | { outcome: 'failed' }
  | { outcome: 'in-doubt' };

const CEILINGS = new Map<unknown, Ceiling['outcome']>([
  ['API_KEY_LIMIT', 'limit'],
  ['API_KEY_DAILY_LIMIT', 'daily_limit'],
]);

const maskedKeyPrefix = ({ start, prefix }: Pick<ListedApiKey, 'start' | 'prefix'>) =>
  start ? `${start}...` : (prefix ?? '');

const toApiKeyRow = (key: ListedApiKey): ApiKeyRow => ({
  id: key.id,
  name: key.name ?? UNNAMED_KEY,
  keyPrefix: maskedKeyPrefix(key),
  createdAt: key.createdAt ?? null,
  lastUsedAt: key.lastRequest ?? null,
  enabled: key.enabled ?? true,
  ai: key.ai,
  mcp: key.mcp,
});

export async function fetchApiKeys(client: ApiClient): Promise<ApiKeyRow[]> {
  const { apiKeys } = await readAnswer(client['api-keys'].$get());
  return apiKeys.map(toApiKeyRow);
}

export const revokeApiKey = (client: ApiClient, id: string) =>
  settleWrite(
    () => client['api-keys'][':id'].$delete({ param: { id } }),
    async () => {
      const key = (await fetchApiKeys(client)).find((row) => row.id === id);
      if (!key) throw new Error('The list may be that of another person, who has signed in meanwhile');
      return !key.enabled;
    },
  );

function refusalCeiling(body: unknown): Ceiling | null {
  if (!isRecord(body)) return null;
  const outcome = CEILINGS.get(body.code);
  const max = [body.max, body.limit].find((figure) => typeof figure === 'number');
  return outcome && max !== undefined ? { outcome, max } : null;
}

/** Creates a key, and says how that ended. Never rejects. */
export async function createApiKey(
  client: ApiClient,
  name: string,
  { ai, mcp }: Partial<ApiKeyAccess> = {},
): Promise<ApiKeyCreateOutcome> {
  const response = await client['api-keys']
    .$post({ json: { name, ...(ai && { ai }), ...(mcp && { mcp }) } })
    .catch(() => null);
  if (!response || response.status >= 500) return { outcome: 'in-doubt' };
  const body: unknown = await response.json().catch(() => null);
  if (!response.ok) {
    const message = isRecord(body) && textOf(body.error);
    return refusalCeiling(body) ?? (message ? { outcome: 'refused', message } : { outcome: 'failed' });
  }
  // The key was made, but without a readable answer its secret is lost.
  if (!isRecord(body) || typeof body.key !== 'string') return { outcome: 'in-doubt' };
  const keyPrefix = maskedKeyPrefix({ start: textOf(body.start), prefix: textOf(body.prefix) });
  return { outcome: 'created', key: body.key, keyPrefix, name: textOf(body.name) ?? name };
}
