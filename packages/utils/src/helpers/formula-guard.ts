/**
 * Where a spreadsheet may begin a cell with a formula. Programs that separate by semicolons or tabs, as in Germany,
 * France and Sweden, don't see the quotes around a text, and so find more cells in it than were written. LibreOffice
 * also skips a zero byte in front of a formula.
 */
const FORMULA_STARTS = /(^|[;\t\r\n])(?=[^\p{L}\p{N};\t\r\n]*[=+\-@＝＋－＠])/gu;

/**
 * Puts an apostrophe before all that a spreadsheet would run as a formula. A figure must not go through this: its
 * minus sign would make a text of it. See https://owasp.org/www-community/attacks/CSV_Injection.
 */
export const withoutFormulas = (text: string) => text.replace(FORMULA_STARTS, "$1'");
