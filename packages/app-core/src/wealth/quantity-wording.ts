import type { MessageKey } from '@orvelle/i18n/lib/message-key.ts';
import { lowerCase } from '@orvelle/i18n/lib/message-key.ts';
import { type DecimalString, dec, roundForDisplay } from '@orvelle/wealth/decimal.ts';
import { formatDecimalText } from '@orvelle/wealth/display.ts';
import { memoize } from '@orvelle/wealth/memoize.ts';
import type { PositionUnit } from '@orvelle/wealth/vocab/record.ts';
import type { Translate } from '../i18n/t-dynamic.ts';

/** Further decimals of a quantity would only be noise to the reader. */
export const MAX_QUANTITY_DECIMALS = 8;

export const MONEY_UNIT = 'CUR';
/** The unit of one thing that is held whole, such as a car. */
export const ITEM_UNIT = 'ITEM';
/** The unit of a part of one thing, such as a stake in a company. */
export const PERCENT_UNIT = 'PERCENT';

export const quantityFormat = memoize(
  (locale: string) => new Intl.NumberFormat(locale, { maximumFractionDigits: MAX_QUANTITY_DECIMALS }),
);

/** Whether a quantity is worth showing: money is no count, and "1 item" says nothing. */
export function showsQuantity(
  unit: PositionUnit,
  quantity?: DecimalString | null,
): quantity is DecimalString {
  if (unit === MONEY_UNIT || !quantity?.trim()) return false;
  return dec(quantity).gt(unit === ITEM_UNIT ? 1 : 0);
}

/** Must not be asked for money, which has no count message. */
const unitCountKey = (unit: PositionUnit): MessageKey =>
  `wealth.unit_count.${lowerCase(unit as Exclude<PositionUnit, 'CUR'>)}`;

const magnitudeOf = (quantity: DecimalString) => roundForDisplay(dec(quantity).abs(), MAX_QUANTITY_DECIMALS);

/** The number that picks a text's plural form. It is never shown itself. */
const quantityCount = (quantity: DecimalString) => Number(magnitudeOf(quantity));

export const quantityAmount = (quantity: DecimalString, locale: string) =>
  formatDecimalText(quantityFormat(locale), magnitudeOf(quantity));

export function quantitySign(quantity: DecimalString): '+' | '-' | '' {
  const value = dec(quantity);
  if (value.isZero()) return '';
  return value.gt(0) ? '+' : '-';
}

/** "1,842.5 units", without a sign. */
export const quantityText = (t: Translate, unit: PositionUnit, quantity: DecimalString, locale: string) =>
  t(unitCountKey(unit), { amount: quantityAmount(quantity, locale), count: quantityCount(quantity) });
