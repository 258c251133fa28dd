export interface WealthAccount {
  id: string;
  name: string;
  holdings: number;
  lastStatementOn?: string | null;
  /** The update period set for the account itself. */
  updateEveryDays?: number | null;
  /** The period that holds without one of its own: the shortest of its holdings'. */
  derivedCadenceDays?: number | null;
}

/** GET /wealth/accounts */
export interface AccountsAnswer {
  accounts: WealthAccount[];
}
