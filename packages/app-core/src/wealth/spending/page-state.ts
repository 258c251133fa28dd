import type { BankAccount, BankConnection, BankImport } from '@orvelle/wealth/wire/banks.ts';

export type SpendingPageState = 'unavailable' | 'loading' | 'error' | 'no_bank' | 'importing' | 'ready';

type Connection = Pick<BankConnection, 'status'> & { import?: Pick<BankImport, 'status'> | null };

const isLive = ({ status }: Pick<Connection, 'status'>) => status !== 'DISCONNECTED';

export const isImporting = (connection: Connection) =>
  isLive(connection) && connection.import?.status === 'RUNNING';

export interface PageFacts {
  banksHidden: boolean;
  spendingHidden: boolean;
  /** Null until they have been read. */
  connections: readonly Connection[] | null;
  summaryLoaded: boolean;
  summaryFailed: boolean;
  hasData: boolean;
}

export function spendingPageState(facts: PageFacts): SpendingPageState {
  const { connections, summaryLoaded, summaryFailed } = facts;
  if (facts.banksHidden) return 'unavailable';
  if (!connections) return summaryFailed ? 'error' : 'loading';
  if (!connections.some(isLive)) return 'no_bank';
  if (facts.spendingHidden) return 'unavailable';
  if (summaryFailed && !summaryLoaded) return 'error';
  if (!facts.hasData && connections.some(isImporting)) return 'importing';
  return summaryLoaded ? 'ready' : 'loading';
}

const BY_URGENCY = ['ENDED', 'PAUSED', 'ENDING', 'IMPORTING'] as const;

export interface SpendingBankNotice {
  kind: (typeof BY_URGENCY)[number];
  connectionId: string;
  bank: string;
  endsOn?: string | null;
  /** The name of the paused account. Null in notices that are about the whole bank. */
  account: string | null;
}

export type NoticeFacts = Connection &
  Pick<BankConnection, 'id' | 'accessEndsOn' | 'accessEndingSoon'> & {
    institution: { name: string };
    accounts: readonly Pick<BankAccount, 'name' | 'pausedReason'>[];
  };

function noticesOf(connection: NoticeFacts): SpendingBankNotice[] {
  const { id, status, institution, accessEndsOn, accounts } = connection;
  const about = { connectionId: id, bank: institution.name, endsOn: accessEndsOn, account: null };
  if (status === 'EXPIRED' || status === 'REVOKED') return [{ ...about, kind: 'ENDED' }];
  const notices: SpendingBankNotice[] = [];
  const paused = accounts.find(({ pausedReason }) => pausedReason === 'CREDITS');
  if (paused) notices.push({ ...about, kind: 'PAUSED', account: paused.name });
  if (connection.accessEndingSoon) notices.push({ ...about, kind: 'ENDING' });
  if (isImporting(connection)) notices.push({ ...about, kind: 'IMPORTING' });
  return notices;
}

export const spendingBankNotices = (connections: readonly NoticeFacts[]): SpendingBankNotice[] =>
  connections
    .filter(isLive)
    .flatMap(noticesOf)
    .sort((a, b) => BY_URGENCY.indexOf(a.kind) - BY_URGENCY.indexOf(b.kind));
