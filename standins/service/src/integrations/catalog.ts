import type {
  Credentials,
  IntegrationCatalogEntry,
  IntegrationValidation,
} from '@orvelle/app-core/api/integration-routes.ts';
import { invalid, wealthRefusal } from '../refusal.ts';

/** These integrations are all invented. They call nothing outside, and give the assistant no tools. */
export const CATALOG: readonly IntegrationCatalogEntry[] = [
  {
    id: 'quillfold',
    name: 'Quillfold',
    description: 'Notes and documents',
    kind: 'mcp',
    auth: { method: 'oauth' },
    credentials: [],
    connectableScopes: ['user', 'project', 'organization'],
  },
  {
    id: 'rate-almanac',
    name: 'Rate Almanac',
    description: 'Public interest rates and price indices',
    kind: 'mcp',
    auth: { method: 'none' },
    credentials: [],
    connectableScopes: ['user', 'organization'],
  },
  {
    id: 'tallywren',
    name: 'Tallywren',
    description: 'Invoices and receipts',
    kind: 'api',
    auth: { method: 'api_key' },
    credentials: [
      { key: 'apiKey', label: 'API key', type: 'password', required: true },
      { key: 'baseUrl', label: 'Server address (optional)', type: 'url', required: false },
    ],
    connectableScopes: ['user', 'project', 'organization'],
  },
  {
    id: 'deedharbour',
    name: 'Deedharbour',
    description: 'A shared archive of deeds and contracts',
    kind: 'api',
    auth: { method: 'api_key' },
    credentials: [{ key: 'token', label: 'Access token', type: 'password', required: true }],
    connectableScopes: ['organization'],
  },
];

export const signsIn = ({ auth }: IntegrationCatalogEntry) => auth.method === 'oauth';

export function entryOf(id: string) {
  const entry = CATALOG.find((each) => each.id === id);
  if (!entry) throw wealthRefusal('not_found', 'There is no such integration.');
  return entry;
}

const ANSWERS: IntegrationValidation = { checked: true, ok: true, probe: 'generic' };

/** What the check of a secret says, by how the secret begins. */
const VERDICTS: Record<string, IntegrationValidation> = {
  refused: { checked: true, ok: false, probe: 'account', verdict: 'auth', reason: 'refused' },
  unreachable: { checked: true, ok: false, probe: 'account', verdict: 'network', reason: 'unreachable' },
  reachable: ANSWERS,
  untested: { checked: false, ok: false },
};

/**
 * Plays the outside service that checks the credentials. A secret that begins in any other way belongs to
 * the account `identity`.
 */
export function probe(entry: IntegrationCatalogEntry, credentials: Credentials, identity: string) {
  if (signsIn(entry)) throw invalid(`${entry.name} is connected by signing in.`);
  const required = entry.credentials.filter((field) => field.required);
  const missing = required.find(({ key }) => !credentials[key]?.trim());
  if (missing) throw invalid(`The field "${missing.label}" is missing.`);

  const secret = required[0] && credentials[required[0].key];
  if (!secret) return ANSWERS;
  const ruled = Object.entries(VERDICTS).find(([start]) => secret.startsWith(start));
  return ruled?.[1] ?? { checked: true, ok: true, probe: 'account', identity };
}
