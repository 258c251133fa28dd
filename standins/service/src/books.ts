import { DatabaseSync } from 'node:sqlite';
import { Decimal } from 'decimal.js';

const Exact = Decimal.clone({ precision: 60, rounding: Decimal.ROUND_HALF_EVEN });

/** What the Lindqvist household owns and owes, in euros. */
const HOUSEHOLD: [name: string, side: 'ASSET' | 'LIABILITY', value: string, sharePercent: string][] = [
  ['Apartment, Schillerstraße', 'ASSET', '640000', '100'],
  ['Summer cabin, Öland', 'ASSET', '240000', '50'],
  ['World index fund', 'ASSET', '148220.37', '100'],
  ['Workplace pension', 'ASSET', '147250', '100'],
  ['Joint current account', 'ASSET', '18410.62', '100'],
  ['Emergency savings', 'ASSET', '42000', '100'],
  ['Car', 'ASSET', '21500', '100'],
  ['Mortgage', 'LIABILITY', '202850.12', '100'],
];

export type Books = ReturnType<typeof openBooks>;

/** Opens the books kept in a file, or in memory, and writes the household into new ones. */
export function openBooks(file = ':memory:') {
  const database = new DatabaseSync(file);
  database.exec(`CREATE TABLE IF NOT EXISTS holding (
    id INTEGER PRIMARY KEY, name TEXT NOT NULL, side TEXT NOT NULL, value TEXT NOT NULL, share TEXT NOT NULL) STRICT`);
  if (database.prepare('SELECT count(*) AS count FROM holding').get()?.count === 0) {
    database.exec('BEGIN');
    const insert = database.prepare('INSERT INTO holding (name, side, value, share) VALUES (?, ?, ?, ?)');
    for (const row of HOUSEHOLD) insert.run(...row);
    database.exec('COMMIT');
  }
  return {
    /** Sums first and rounds last: rounded rows can miss the total by a cent. */
    netWorth(): string {
      let total = new Exact(0);
      for (const { side, value, share } of database.prepare('SELECT side, value, share FROM holding').all()) {
        const owned = new Exact(String(value)).times(String(share)).div(100);
        total = side === 'ASSET' ? total.plus(owned) : total.minus(owned);
      }
      return total.toFixed(2);
    },
    close: () => database.close(),
  };
}
