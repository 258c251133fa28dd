export interface WealthAccount {
  id: string;
  name: string;
  holdings: number;
  lastStatementOn: string | null;
  /** Its own update period. */
  updateEveryDays: number | null;
  /** What it falls back to: the shortest period of what it holds. */
  derivedCadenceDays: number | null;
}

/** GET /wealth/accounts */
export interface AccountsAnswer {
  accounts: WealthAccount[];
}
