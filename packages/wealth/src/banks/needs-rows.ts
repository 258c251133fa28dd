import { guard } from '../vocab/guard.ts';

export const BANK_NEED_REASONS = ['BANK_ACCESS_ENDED', 'BANK_ACCESS_ENDING', 'BANK_PAUSED_CREDITS'] as const;
export type BankNeedReason = (typeof BANK_NEED_REASONS)[number];
const isBankNeedReason = guard(BANK_NEED_REASONS);

interface BankNeed {
  reason: string;
  connectionId: string;
  bank: string;
  endsOn: string | null;
  accounts: string[];
}

export interface BankNeedsRow extends BankNeed {
  kind: 'BANK';
  reason: BankNeedReason;
  action: 'RECONNECT' | 'ADD_CREDITS';
  overflow: boolean;
}

/** A reason we don't know has no door to offer, so it gets no row. Rows past `cap` are marked, not dropped. */
export function bankNeedsRows(banks: readonly BankNeed[], cap: number): BankNeedsRow[] {
  const rows: BankNeedsRow[] = [];
  for (const { reason, connectionId, bank, endsOn, accounts } of banks) {
    if (!isBankNeedReason(reason)) continue;
    const action = reason === 'BANK_PAUSED_CREDITS' ? 'ADD_CREDITS' : 'RECONNECT';
    rows.push({
      kind: 'BANK',
      connectionId,
      bank,
      reason,
      endsOn,
      accounts,
      action,
      overflow: rows.length >= cap,
    });
  }
  return rows;
}
