// What a row of the needs-you card says.
import { lowerCase } from '@orvelle/i18n/lib/message-key.ts';
import type { BankNeedsRow } from '@orvelle/wealth/banks/needs-rows.ts';
import type { Translate } from '../i18n/t-dynamic.ts';
import { formatDated, formatRelative, type MoneyFormatOptions } from './format.ts';
import { type AccountNeedsRow, type HoldingNeedsRow, needsStatesDueDate } from './needs-you-rows.ts';
import { absentReasonKey } from './presentation.ts';

export interface Wording {
  t: Translate;
  options: MoneyFormatOptions;
  /** The day by the service's clock. */
  today: string;
}

export function bankTitle({ action, accounts, bank }: BankNeedsRow, { t }: Wording): string {
  return action === 'ADD_CREDITS'
    ? t('wealth.needs.bank.paused_title', { accounts: accounts.join(', ') || bank })
    : t('wealth.needs.bank.reconnect_title', { bank });
}

export function bankLine({ reason, endsOn }: BankNeedsRow, { t, options }: Wording): string {
  if (reason === 'BANK_PAUSED_CREDITS') return t('wealth.needs.bank.paused_body');
  if (reason !== 'BANK_ACCESS_ENDING' || !endsOn) return t('wealth.needs.bank.ended');
  const date = formatDated(endsOn, 'DAY', { locale: options.locale, unknownLabel: options.dash });
  return t('wealth.needs.bank.ends_on', { date });
}

export function accountLine(row: AccountNeedsRow, { t, options, today }: Wording): string {
  const { holdings: count, lastStatementOn } = row;
  if (lastStatementOn == null) return t('wealth.needs.account.no_statement', { count });
  return t('wealth.needs.account.holdings_line', {
    count,
    date: formatRelative(lastStatementOn, today, options),
  });
}

export function holdingLine(
  { reason, dueOn, account }: HoldingNeedsRow,
  { t, options, today }: Wording,
): string {
  const date = formatRelative(dueOn, today, options);
  if (reason === 'NOT_ON_STATEMENT') return t(absentReasonKey(account), { account: account ?? '', date });
  const text = t(`wealth.needs.reason.${lowerCase(reason)}`);
  return needsStatesDueDate(reason) ? `${text} · ${date}` : text;
}
