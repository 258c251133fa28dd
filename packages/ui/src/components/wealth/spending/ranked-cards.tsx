import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatMoney } from '@orvelle/app-core/wealth/format.ts';
import { meterWidth } from '@orvelle/app-core/wealth/spending/overview.ts';
import type { MerchantTotal, SpendingAccount, SpendingTransaction } from '@orvelle/wealth/wire/spending.ts';
import { TitledCard } from '../frame/titled-card.tsx';
import { useMoneyOptions } from '../use-money-options.ts';
import { TransactionRow } from './transaction-row.tsx';

const METER_COLOUR = 'var(--chart-1)';

const EMPTY_LINE = 'my-auto py-6 text-center text-muted-foreground';

interface TopMerchantsProps {
  rows: MerchantTotal[];
  currency: string;
  onOpen(merchantId: string): void;
}

export function TopMerchants({ rows, currency, onOpen }: TopMerchantsProps) {
  const t = useTranslations();
  const options = useMoneyOptions();
  const largest = rows[0]?.amount ?? '0';
  return (
    <TitledCard
      data-testid="spending-merchants"
      title={t('wealth.spending.merchants.title')}
      description={t('wealth.spending.merchants.description')}
    >
      {rows.length === 0 ? (
        <p className={EMPTY_LINE}>{t('wealth.spending.merchants.empty')}</p>
      ) : (
        <ol className="figures -my-3">
          {rows.map(({ merchant: { id, name }, amount, transactionCount: count }, index) => (
            <li key={id ?? `${index} ${name}`} className="relative flex min-h-16.25 flex-col gap-1 pt-3">
              <p className="flex justify-between gap-4 font-medium">
                <span className="truncate">{name}</span>
                <span className="shrink-0">{formatMoney(amount, currency, options)}</span>
              </p>
              <Meter width={meterWidth(amount, largest)} colour={METER_COLOUR} />
              <p className="text-xs text-muted-foreground">
                {t('wealth.spending.merchants.transactions', { count })}
              </p>
              {id && (
                <button
                  type="button"
                  aria-label={t('wealth.spending.merchants.open', { merchant: name })}
                  data-testid={`spending-merchant-${id}`}
                  className="focus-ring absolute -inset-x-2 top-1 -bottom-0.5 rounded-lg hover:bg-foreground/3"
                  onClick={() => onOpen(id)}
                />
              )}
            </li>
          ))}
        </ol>
      )}
    </TitledCard>
  );
}

function Meter({ width, colour }: { width: number; colour: string }) {
  return (
    <span aria-hidden className="block h-1 w-full rounded-full bg-muted">
      <span className="block h-full rounded-full" style={{ width: `${width}%`, backgroundColor: colour }} />
    </span>
  );
}

export function BiggestPayments({
  rows,
  accounts,
  onOpen,
}: {
  rows: SpendingTransaction[];
  accounts: readonly SpendingAccount[];
  onOpen(row: SpendingTransaction): void;
}) {
  const t = useTranslations();
  return (
    <TitledCard data-testid="spending-biggest" title={t('wealth.spending.payments.title')}>
      {rows.length === 0 ? (
        <p className={EMPTY_LINE}>{t('wealth.spending.payments.empty')}</p>
      ) : (
        <ol className="-my-3 divide-y">
          {rows.map((row) => (
            <TransactionRow key={row.id} {...{ row, accounts, onOpen }} withDate />
          ))}
        </ol>
      )}
    </TitledCard>
  );
}
