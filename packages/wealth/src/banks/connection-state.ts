import type { BankConnectionStatus, BankPauseReason, ImportStatus } from '../vocab/banks.ts';

export type BankConnectionState =
  'EXPIRED' | 'ERROR' | 'IMPORTING' | 'PAUSED' | 'ENDING' | 'STALE' | 'ACTIVE';

export interface ConnectionFacts {
  status: BankConnectionStatus;
  import?: { status: ImportStatus } | null;
  accounts: readonly { pausedReason?: BankPauseReason | null }[];
  accessEndingSoon: boolean;
  staleDays?: number | null;
}

const STALE_FROM_DAYS = 3;

/**
 * The one state a connection is shown in, gravest first. It is only asked of live connections: a list leaves
 * out those that are `DISCONNECTED`, and shows no "Up to date" beside one that is `PENDING`.
 */
export function connectionState(connection: ConnectionFacts): BankConnectionState {
  if (connection.status === 'EXPIRED' || connection.status === 'REVOKED') return 'EXPIRED';
  if (connection.status === 'ERROR') return 'ERROR';
  if (connection.import?.status === 'RUNNING') return 'IMPORTING';
  if (connection.accounts.some((account) => account.pausedReason)) return 'PAUSED';
  if (connection.accessEndingSoon) return 'ENDING';
  return (connection.staleDays ?? 0) >= STALE_FROM_DAYS ? 'STALE' : 'ACTIVE';
}
