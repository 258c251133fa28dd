import type { AiProvider } from '@orvelle/config/ai-providers.ts';
import { isLoopbackOrigin } from '@orvelle/utils/origins.ts';
import type { Deps } from '../../request-context.ts';
import { PROVIDERS } from './providers.ts';
import type { Vendor } from './vendor-wire.ts';

const PATIENCE_MS = 180_000;
/** A model on this machine first reads all instructions and tools, which can take it many minutes. */
const LOCAL_PATIENCE_MS = 3_600_000;

type KeyRow = { provider: AiProvider; key: string; baseUrl: string | null };

/**
 * The last four characters, by which keys are told apart. Of a short key they would be most of
 * it, so none are shown.
 */
const last4Of = (key: string) => (key.length >= 8 ? key.slice(-4) : '••••');

export type Keys = ReturnType<typeof openKeys>;

/** People's own provider keys. One leaves this module only inside a `Vendor`, on its way to that vendor. */
export function openKeys({ database: { sqlite } }: Deps, patienceMs?: number) {
  sqlite.exec(`CREATE TABLE IF NOT EXISTS ai_key (
    user_id TEXT NOT NULL REFERENCES user (id) ON DELETE CASCADE, provider TEXT NOT NULL,
    key TEXT NOT NULL, base_url TEXT, PRIMARY KEY (user_id, provider)) STRICT`);

  const rowsOf = (userId: string) =>
    sqlite
      .prepare('SELECT provider, key, base_url AS baseUrl FROM ai_key WHERE user_id = ? ORDER BY provider')
      .all(userId) as KeyRow[];

  return {
    list: (userId: string) =>
      rowsOf(userId).map(({ provider, key, baseUrl }) => ({
        provider,
        last4: last4Of(key),
        baseUrl: baseUrl ?? undefined,
      })),
    save(userId: string, provider: AiProvider, key: string, baseUrl?: string) {
      sqlite.prepare('REPLACE INTO ai_key VALUES (?, ?, ?, ?)').run(userId, provider, key, baseUrl ?? null);
    },
    remove(userId: string, provider: string) {
      sqlite.prepare('DELETE FROM ai_key WHERE user_id = ? AND provider = ?').run(userId, provider);
    },
    vendorOf(userId: string, provider: string): Vendor | undefined {
      const row = rowsOf(userId).find((each) => each.provider === provider);
      const baseUrl = row && (row.baseUrl ?? PROVIDERS[row.provider].baseUrl);
      if (!baseUrl) return undefined;
      const isLocal = isLoopbackOrigin(baseUrl);
      return {
        ...row,
        baseUrl: baseUrl.replace(/\/+$/, ''),
        isLocal,
        patienceMs: patienceMs ?? (isLocal ? LOCAL_PATIENCE_MS : PATIENCE_MS),
      };
    },
  };
}
