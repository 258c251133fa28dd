import { type BankNeedsRow, bankNeedsRows } from '@orvelle/wealth/banks/needs-rows.ts';
import type {
  IncompleteAccount,
  IncompleteAnswer,
  IncompleteItem,
  NeedReason,
} from '@orvelle/wealth/wire/dashboard.ts';

/** How many rows the card shows before the rest collapse behind one link. */
const NEEDS_YOU_ROWS = 5;

type NeedsYouAction =
  'ABSENT' | 'STILL_CORRECT' | 'LINK_PRICE' | 'RECORD_VALUE' | 'SET_EARNINGS' | 'SET_COST' | 'OPEN';

export interface AccountNeedsRow extends IncompleteAccount {
  kind: 'ACCOUNT';
  action: 'UPDATE_ACCOUNT';
  overflow: boolean;
}

export interface HoldingNeedsRow extends Pick<IncompleteItem, 'holdingId' | 'name' | 'reason' | 'dueOn'> {
  kind: 'HOLDING';
  account: string | null;
  /** True for an asset that is missing from a statement, since it may have been sold. */
  offersSale: boolean;
  action: NeedsYouAction;
  overflow: boolean;
}

export type NeedsYouRow = BankNeedsRow | AccountNeedsRow | HoldingNeedsRow;

function actionFor(reason: NeedReason, feedLinked?: boolean | null): NeedsYouAction {
  switch (reason) {
    case 'NOT_ON_STATEMENT':
      return 'ABSENT';
    case 'DUE':
    case 'OVERDUE':
      return 'STILL_CORRECT';
    case 'UNPRICED':
      // Without a feed the holding has a value already, and recording another would not take it off the list.
      return feedLinked === false ? 'LINK_PRICE' : 'RECORD_VALUE';
    case 'MISSING_VALUE':
      return 'RECORD_VALUE';
    case 'EARNINGS_UNKNOWN':
      return 'SET_EARNINGS';
    case 'COST_UNKNOWN':
      return 'SET_COST';
    default:
      return 'OPEN';
  }
}

/**
 * Whether a row names its due day. A check is due on a day, but beside something that is missing, a date
 * would read as leave to wait.
 */
export function needsStatesDueDate(reason: NeedReason): boolean {
  const action = actionFor(reason);
  return action === 'STILL_CORRECT' || action === 'OPEN';
}

/** The values of the chat draft that an account row's button opens. */
export const accountUpdateDraftValues = ({ account }: Pick<AccountNeedsRow, 'account'>) => ({ account });

function holdingRow(item: IncompleteItem, overflow: boolean): HoldingNeedsRow {
  return {
    kind: 'HOLDING',
    holdingId: item.holdingId,
    name: item.name,
    reason: item.reason,
    dueOn: item.dueOn,
    account: item.account ?? null,
    offersSale: item.reason === 'NOT_ON_STATEMENT' && item.side === 'ASSET',
    action: actionFor(item.reason, item.feedLinked),
    overflow,
  };
}

/** Every row of the card: banks, accounts, holdings. */
export function allNeedsYouRows(answer: IncompleteAnswer): NeedsYouRow[] {
  const accounts = answer.accounts ?? [];
  // One statement answers all the checks of an account, so its row stands for them.
  const isFolded = ({ reason, accountId }: IncompleteItem) =>
    (reason === 'DUE' || reason === 'OVERDUE') && accounts.some((account) => account.accountId === accountId);

  const rows: NeedsYouRow[] = bankNeedsRows(answer.banks ?? [], NEEDS_YOU_ROWS);
  const isFull = () => rows.length >= NEEDS_YOU_ROWS;
  for (const account of accounts)
    rows.push({ ...account, kind: 'ACCOUNT', action: 'UPDATE_ACCOUNT', overflow: isFull() });
  for (const item of answer.items) if (!isFolded(item)) rows.push(holdingRow(item, isFull()));
  return rows;
}
