import type { SpendingTransaction } from './wire/spending.ts';

type Named = Pick<SpendingTransaction, 'merchant' | 'counterpartyName' | 'description'>;

/** What a payment leads with. */
export const paymentName = ({ merchant, counterpartyName, description }: Named): string =>
  merchant?.name ?? counterpartyName ?? description ?? '';
