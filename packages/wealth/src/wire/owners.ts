import type { DecimalString } from '../decimal.ts';
import type { OwnerKind } from '../vocab/record.ts';

export interface OwnerParty {
  id: string;
  kind: OwnerKind;
  label: string;
  /** Set on the account holder only. */
  userId?: string | null;
  sharePct?: DecimalString | null;
  netWorth?: DecimalString | null;
  /** A range such as "€1M+", given in place of a net worth that is not disclosed. */
  band?: string | null;
}

/** GET /wealth/members */
export interface MembersAnswer {
  baseCurrency: string;
  parties: OwnerParty[];
}

/** POST /wealth/parties */
export interface PartyCreate {
  kind: Exclude<OwnerKind, 'MEMBER'>;
  label: string;
}
