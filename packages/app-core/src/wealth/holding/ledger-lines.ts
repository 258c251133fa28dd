import { isStructureKind, type PositionUnit } from '@orvelle/wealth/vocab/record.ts';
import type { LedgerRow } from '@orvelle/wealth/wire/holdings.ts';
import type { Translate } from '../../i18n/t-dynamic.ts';
import { type LedgerEntry, ledgerEntries } from '../activity-rows.ts';
import { formatMoney, formatSignedMoney, type MoneyFormatOptions } from '../format.ts';
import { ITEM_UNIT, MONEY_UNIT, quantitySign, quantityText } from '../quantity-wording.ts';

/**
 * The rows that carry an Undo button, one for each change: its newest row that moved money or units, or else
 * its newest row.
 */
function undoRows(activity: readonly LedgerRow[]): ReadonlySet<LedgerRow> {
  const byReceipt = new Map<string, LedgerRow>();
  for (const row of activity) {
    if (row.receiptId == null) continue;
    const taken = byReceipt.get(row.receiptId);
    if (!taken || (isStructureKind(taken.kind) && !isStructureKind(row.kind))) {
      byReceipt.set(row.receiptId, row);
    }
  }
  return new Set(byReceipt.values());
}

export function ledgerLines(activity: readonly LedgerRow[], mayUndo: boolean): LedgerEntry[] {
  const undoable = undoRows(mayUndo ? activity : []);
  return ledgerEntries(activity, (row) => undoable.has(row));
}

/** What a row moved, as money or as a count of the holding's unit. Null when there is nothing to say. */
export function deltaText(
  { kind, quantityDelta, totalAmount, currency }: LedgerRow,
  unit: PositionUnit,
  t: Translate,
  options: MoneyFormatOptions,
): string | null {
  const total = totalAmount ? formatMoney(totalAmount, currency, options) : null;
  if (quantityDelta == null || (kind === 'VALUATION' && total) || unit === ITEM_UNIT) return total;
  if (unit === MONEY_UNIT) return formatSignedMoney(quantityDelta, currency, options);
  return quantitySign(quantityDelta) + quantityText(t, unit, quantityDelta, options.locale);
}
