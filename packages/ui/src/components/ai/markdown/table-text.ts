// An answer's table for a spreadsheet. The renderer's own writers put an apostrophe before every signed figure
// too, which makes it a text: a sum over the column would then leave the debts out.
import type { TableData } from 'streamdown';

const SIGNED_FIGURE = /^[+-]\p{Sc}? ?\d[\d.,\s]*[%\p{Sc}]?$/u;

/** Without it, a spreadsheet reads "€" in its system's old encoding. */
const BYTE_ORDER_MARK = '\uFEFF';

/** A spreadsheet would run a cell that begins like a formula. */
const defused = (cell: string) => (/^\s*[=@+-]/.test(cell) && !SIGNED_FIGURE.test(cell) ? `'${cell}` : cell);

function joined({ headers, rows }: TableData, separator: string, needsQuotes: RegExp) {
  const field = (cell: string) => (needsQuotes.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell);
  const lines = headers.length > 0 ? [headers, ...rows] : rows;
  return lines.map((cells) => cells.map(defused).map(field).join(separator)).join('\n');
}

export const tableAsCsv = (table: TableData) => BYTE_ORDER_MARK + joined(table, ',', /[",;\t\r\n]/);

export const tableAsTsv = (table: TableData) => joined(table, '\t', /["\t\r\n]/);
