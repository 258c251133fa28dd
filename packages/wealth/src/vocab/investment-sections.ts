import { guard } from './guard.ts';
import type { AssetSuperclass } from './superclasses.ts';

/** The classes that are held for what they return. */
export const INVESTMENT_SUPERCLASSES = [
  'FIXED_INCOME',
  'PUBLIC_EQUITY',
  'FUND',
  'DERIVATIVE',
  'CRYPTO',
  'PRIVATE_EQUITY',
  'BUSINESS',
  'RETIREMENT',
  'RECEIVABLE',
  'INCOME_RIGHT',
] as const satisfies readonly AssetSuperclass[];
export const isInvestmentSuperclass = guard(INVESTMENT_SUPERCLASSES);
