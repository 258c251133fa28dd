import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatDated, formatMoney, formatSignedMoney } from '@orvelle/app-core/wealth/format.ts';
import { accountLabel } from '@orvelle/app-core/wealth/spending/account-filter.ts';
import { foreignBase } from '@orvelle/app-core/wealth/spending/transactions.ts';
import { dec } from '@orvelle/wealth/decimal.ts';
import { paymentName } from '@orvelle/wealth/payment-name.ts';
import type { SpendingAccount, SpendingTransaction } from '@orvelle/wealth/wire/spending.ts';
import { memo } from 'react';
import { cx } from '../../../lib/cx.ts';
import { Badge } from '../../ui/badge.tsx';
import { useMoneyOptions } from '../use-money-options.ts';

const MARK = 'h-5 px-2 font-normal';

/** How a transaction's day and amounts are written, in its row and in its dialog. */
export function useTransactionTexts(row: SpendingTransaction) {
  const options = useMoneyOptions();
  const { amount, currency } = row.amount.native;
  const base = foreignBase(row);
  return {
    day: formatDated(row.bookingDate, 'DAY', { locale: options.locale, unknownLabel: options.dash }),
    amount: formatSignedMoney(amount, currency, options),
    ink: dec(amount).gt(0) ? 'text-primary' : 'text-foreground',
    inBase: base && {
      amount: formatMoney(dec(base.amount).abs(), base.currency, options),
      currency: base.currency,
    },
  };
}

interface TransactionRowProps {
  row: SpendingTransaction;
  /** All accounts, so that one that shares its name also names its bank. */
  accounts: readonly SpendingAccount[];
  onOpen(row: SpendingTransaction): void;
  withDate?: boolean;
}

export const TransactionRow = memo(function TransactionRow({
  row,
  accounts,
  onOpen,
  withDate,
}: TransactionRowProps) {
  const t = useTranslations();
  const { day, amount, ink, inBase } = useTransactionTexts(row);
  return (
    <li>
      <button
        type="button"
        data-testid={`spending-transaction-${row.id}`}
        // The row's tint reaches into the card's margin, so that the text stays on the card's edge.
        className="focus-ring figures -mx-2 flex w-[calc(100%+1rem)] justify-between gap-4 rounded-lg px-2 py-3 text-left hover:bg-foreground/3"
        onClick={() => onOpen(row)}
      >
        <span className="min-w-0">
          <span className="block min-h-5 truncate font-medium">{paymentName(row)}</span>
          <span className="flex flex-wrap items-center gap-x-2 text-muted-foreground">
            <span className="min-w-0 wrap-anywhere">
              {withDate && (
                <>
                  {day} <span aria-hidden>·</span>{' '}
                </>
              )}
              {accountLabel(row.account, accounts)}
            </span>
            {row.status === 'PENDING' && (
              <Badge variant="outline" className={MARK}>
                {t('wealth.spending.transactions.pending')}
              </Badge>
            )}
            {row.ownMove && (
              <Badge
                variant="outline"
                className={MARK}
                data-testid={`spending-transaction-own-move-${row.id}`}
              >
                {t('wealth.spending.transactions.not_counted')}
              </Badge>
            )}
            {row.note && (
              <span className="min-w-0 grow basis-20 truncate pr-0.5 italic">
                “<bdi>{row.note}</bdi>”
              </span>
            )}
          </span>
        </span>
        <span className="flex shrink-0 flex-col items-end">
          <span data-testid={`spending-transaction-amount-${row.id}`} className={cx('font-medium', ink)}>
            {amount}
          </span>
          {inBase && <span className="text-muted-foreground">{inBase.amount}</span>}
        </span>
      </button>
    </li>
  );
});
