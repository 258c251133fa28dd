import type { DecimalString } from '../decimal.ts';
import type { Superclass } from '../vocab/superclasses.ts';

export type InvestmentsQuery = { from?: string; to: string };

export interface UnratedHolding {
  id: string;
  name: string;
  valueBase?: DecimalString | null;
}

export interface InvestmentSection {
  superclass: Superclass;
  expectedReturnPercent?: DecimalString | null;
  incomePerYear?: DecimalString | null;
  incomeReceived: DecimalString;
  valueBase?: DecimalString | null;
  /** Null when there is nothing earlier to compare with. */
  changeBase?: DecimalString | null;
}

export interface Contributions {
  deltaBase?: DecimalString | null;
  deltaPercent?: DecimalString | null;
  /** Whether the period has a deposit, purchase, withdrawal or sale. */
  hasFlows: boolean;
  /** The part of the change that is not the reader's own money going in or out. */
  growthBase?: DecimalString | null;
  contributedBase?: DecimalString | null;
  withdrawnBase?: DecimalString | null;
}

export interface IncomePoint {
  date: string;
  amount: DecimalString;
}

export interface ReceivedIncome {
  /** Oldest first. */
  points: IncomePoint[];
  total: DecimalString;
  events: number;
  /** How many payments could not be converted, and so are not in the total. */
  droppedEvents: number;
}

/** GET /wealth/investments. Every amount is in the base currency. */
export interface InvestmentsSummary {
  baseCurrency: string;
  hasInvestments: boolean;
  estimatedIncome: { perMonth: DecimalString; perYear: DecimalString; rated: number };
  averageReturn: { percent?: DecimalString | null };
  /** Biggest first, and so is `bySection`. */
  needsRate: UnratedHolding[];
  bySection: InvestmentSection[];
  contributions: Contributions;
  income: ReceivedIncome;
}
