import { isInternalCurrency, isIntlCurrency } from '@orvelle/wealth/currencies.ts';
import { type DecimalString, dec } from '@orvelle/wealth/decimal.ts';
import { formatExactMoney } from '@orvelle/wealth/display.ts';
import type { MoneyFormatOptions } from '../format.ts';

/** Whole units, except where they would misstate the amount: a coin, or less than one unit. */
export function formatListMoney(
  amount: DecimalString | null | undefined,
  code: string,
  { locale, dash }: MoneyFormatOptions,
): string {
  if (amount == null) return dash;
  const value = dec(amount);
  const isFraction = !value.isZero() && value.abs().lt(1);
  const keepsMinorUnits = isFraction || isInternalCurrency(code) || !isIntlCurrency(code);
  return formatExactMoney(value, code, locale, keepsMinorUnits ? undefined : 0);
}
