import type { BankAccountKind, BankConnectionStatus, CustomerType } from '@orvelle/wealth/vocab/banks.ts';
import type { BankConnection } from '@orvelle/wealth/wire/banks.ts';
import type { Database } from '../database.ts';

const TABLES = `
  CREATE TABLE IF NOT EXISTS bank_connection (
    id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL REFERENCES organization(id) ON DELETE CASCADE,
    facts TEXT NOT NULL) STRICT;
  CREATE TABLE IF NOT EXISTS bank_account (
    id TEXT PRIMARY KEY, workspace_id TEXT NOT NULL,
    connection_id TEXT NOT NULL REFERENCES bank_connection(id) ON DELETE CASCADE, facts TEXT NOT NULL) STRICT;`;

export interface StoredConnection {
  id: string;
  status: BankConnectionStatus;
  institution: BankConnection['institution'];
  customerType: CustomerType;
  usesOwnApp: boolean;
  connectedOn: string;
  accessEndsOn: string | null;
  lastSyncedAt: string | null;
}

export interface StoredAccount {
  id: string;
  connectionId: string;
  name: string;
  kind: BankAccountKind;
  currency: string;
  ibanMasked: string | null;
  /** The holding that it feeds. */
  holdingId: string | null;
}

export type BankStore = ReturnType<typeof openBankStore>;

/** Connections and their accounts, oldest first. A disconnected one stays: its transactions name it. */
export function openBankStore({ sqlite }: Database) {
  sqlite.exec(TABLES);
  const sql = {
    connections: sqlite.prepare('SELECT facts FROM bank_connection WHERE workspace_id = ? ORDER BY rowid'),
    saveConnection: sqlite.prepare(
      'INSERT INTO bank_connection VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET facts = excluded.facts',
    ),
    accounts: sqlite.prepare('SELECT facts FROM bank_account WHERE workspace_id = ? ORDER BY rowid'),
    saveAccount: sqlite.prepare(
      'INSERT INTO bank_account VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET facts = excluded.facts',
    ),
  };
  const parsed = (rows: Record<string, unknown>[]) => rows.map(({ facts }) => JSON.parse(String(facts)));

  return {
    connections: (workspaceId: string): StoredConnection[] => parsed(sql.connections.all(workspaceId)),
    saveConnection(workspaceId: string, connection: StoredConnection) {
      sql.saveConnection.run(connection.id, workspaceId, JSON.stringify(connection));
    },
    accounts: (workspaceId: string): StoredAccount[] => parsed(sql.accounts.all(workspaceId)),
    saveAccount(workspaceId: string, account: StoredAccount) {
      sql.saveAccount.run(account.id, workspaceId, account.connectionId, JSON.stringify(account));
    },
  };
}
