// An answer's table for a spreadsheet. `tableDataToCSV` of `streamdown` also puts an apostrophe before every
// signed figure, which makes it a text. A sum over the column would then leave the debts out.
import { withoutFormulas } from '@orvelle/utils/helpers/formula-guard.ts';
import type { TableData } from 'streamdown';

const SIGNED_FIGURE = /^(\p{Sc} ?)?[+-]\p{Sc}? ?\d[\d.,\s]*[%\p{Sc}]?$/u;

/** Without this mark, Excel misreads "€". See https://github.com/denoland/std/pull/3143. */
const BYTE_ORDER_MARK = '\uFEFF';

const defused = (cell: string) => (SIGNED_FIGURE.test(cell) ? cell : withoutFormulas(cell));

function joined({ headers, rows }: TableData, separator: string, needsQuotes: RegExp) {
  const field = (cell: string) => (needsQuotes.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell);
  const lines = headers.length > 0 ? [headers, ...rows] : rows;
  return lines.map((cells) => cells.map(defused).map(field).join(separator)).join('\n');
}

export const tableAsCsv = (table: TableData) => BYTE_ORDER_MARK + joined(table, ',', /[",;\t\r\n]/);

export const tableAsTsv = (table: TableData) => joined(table, '\t', /["\t\r\n]/);
