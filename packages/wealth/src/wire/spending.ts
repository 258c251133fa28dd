import type { DecimalString } from '../decimal.ts';

/** A calendar period by its first day, over all accounts. */
export type PeriodQuery = { granularity: 'week' | 'month' | 'year'; anchor: string };

/** GET /wealth/spending/overview, as far as it is read. A 404 says that spending is not open to this reader. */
export interface SpendingOverview {
  baseCurrency: string;
  /** False until a bank has fed a transaction. */
  hasData: boolean;
  /** The first booking day on record. */
  dataFrom: string | null;
  moneyOut: DecimalString;
  previousPeriod: { from: string; to: string };
  previousMoneyOut: DecimalString;
}
