import type { LedgerEventKind, PositionUnit } from '@orvelle/wealth/vocab/record.ts';
import type { LedgerRow } from '@orvelle/wealth/wire/holdings.ts';
import { expect, it } from 'vitest';
import { englishTranslator } from '../../i18n/english-translator.ts';
import { deltaText, ledgerLines } from './ledger-lines.ts';
import { testLedgerRow } from './test-holding.ts';

/** Rows are written "KIND/receipt", newest first; lines "KIND", "KIND×3" or "KIND undo". */
it.each([
  ['VALUATION VALUATION VALUATION', true, ['VALUATION×3']],
  ['RESTRUCTURE/a ARCHIVE/a SELL/a DEPOSIT/a', true, ['ARCHIVE', 'SELL undo', 'DEPOSIT']],
  ['RESTRUCTURE/a', true, ['RESTRUCTURE undo']],
  ['ARCHIVE/a RESTRUCTURE/a', true, ['ARCHIVE undo']],
  ['FEE/a FEE/a FEE/b', true, ['FEE undo', 'FEE', 'FEE undo']],
  ['RESTRUCTURE/a FEE/b FEE/c', false, ['FEE×2']],
])('lists %s (may undo: %s) as %j', (written, mayUndo, expected) => {
  const rows = written.split(' ').map((text) => {
    const [kind, receiptId = null] = text.split('/');
    return testLedgerRow({ kind: kind as LedgerEventKind, receiptId });
  });
  const lines = ledgerLines(rows, mayUndo).map(
    ({ row, count, undoable }) => `${row.kind}${count > 1 ? `×${count}` : ''}${undoable ? ' undo' : ''}`,
  );
  expect(lines).toEqual(expected);
});

it.each<[PositionUnit, Partial<LedgerRow>, string | null]>([
  ['SHARE', { kind: 'INCOME', totalAmount: '12.5' }, '€12.50'],
  ['CUR', { kind: 'CONFIRM', totalAmount: null }, null],
  ['SHARE', { kind: 'VALUATION', quantityDelta: '3', totalAmount: '0' }, '€0.00'],
  ['SHARE', { kind: 'VALUATION', quantityDelta: '1', totalAmount: null }, '+1 share'],
  ['CUR', { kind: 'DEPOSIT', quantityDelta: '20000' }, '+€20,000.00'],
  ['CUR', { kind: 'WITHDRAWAL', quantityDelta: '-48', currency: 'USD' }, '-$48.00'],
  ['SHARE', { kind: 'SELL', quantityDelta: '-3' }, '-3 shares'],
  ['ITEM', { kind: 'SELL', quantityDelta: '-1', totalAmount: '3900' }, '€3,900.00'],
  ['ITEM', { kind: 'GIFT_OUT', quantityDelta: '-1', totalAmount: null }, null],
])('on a holding in %s, %j reads %s', (unit, row, expected) => {
  const options = { locale: 'en', dash: 'unknown' };
  expect(deltaText(testLedgerRow(row), unit, englishTranslator.t, options)).toBe(expected);
});
