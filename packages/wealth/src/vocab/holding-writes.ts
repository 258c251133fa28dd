import { guard } from './guard.ts';

/** What a person can record against a holding by hand. */
export const RECORD_ACTIONS = [
  'valuation',
  'buy',
  'sell',
  'deposit',
  'withdraw',
  'income',
  'fee',
  'interest',
  'tax',
  'gift_in',
  'gift_out',
  'write_off',
  'repay',
  'borrow',
  'adjust',
] as const;
export type RecordAction = (typeof RECORD_ACTIONS)[number];
/** @public */
export const isRecordAction = guard(RECORD_ACTIONS);

/** Whether money went in or out between two balances. */
export const FLOW_ANSWERS = ['none', 'some', 'unknown'] as const;
export type FlowAnswer = (typeof FLOW_ANSWERS)[number];

/** What becomes of a holding's figures when its currency is corrected. */
export const TREATMENTS = ['SAME_FIGURE', 'CONVERT'] as const;
export type CurrencyTreatment = (typeof TREATMENTS)[number];
