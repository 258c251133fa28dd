import type { ApiKeys } from '../api-keys/api-keys.ts';
import type { AuditLog } from '../audit/audit-log.ts';
import type { Credits } from '../billing/credits.ts';
import type { Deps } from '../request-context.ts';
import type { Ledger } from '../wealth/routes/ledger-access.ts';

/** What the console's routes are built over. */
export interface AdminDeps extends Deps {
  apiKeys: ApiKeys;
  audit: AuditLog;
  credits: Credits;
  ledger: Ledger;
}
