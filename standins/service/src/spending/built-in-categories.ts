import type { CategoryFlow } from '@orvelle/wealth/vocab/spending.ts';

/** The categories of a new workspace, by the bank's kind of payment: name, icon and what it counts as. */
export const BUILT_IN_CATEGORIES = {
  groceries: ['Groceries', 'shopping-cart', 'SPEND'],
  eating: ['Eating out', 'utensils', 'SPEND'],
  transport: ['Transport', 'car', 'SPEND'],
  fuel: ['Fuel', 'fuel', 'SPEND'],
  shopping: ['Shopping', 'shopping-bag', 'SPEND'],
  subscriptions: ['Subscriptions', 'repeat', 'SPEND'],
  bills: ['Bills', 'receipt', 'SPEND'],
  home: ['Home', 'home', 'SPEND'],
  health: ['Health', 'heart-pulse', 'SPEND'],
  leisure: ['Leisure', 'ticket', 'SPEND'],
  travel: ['Travel', 'plane', 'SPEND'],
  fees: ['Fees', 'percent', 'SPEND'],
  salary: ['Salary', 'briefcase', 'INCOME'],
  interest: ['Interest', 'trending-up', 'INCOME'],
  refunds: ['Refunds', 'rotate-ccw', 'INCOME'],
  moves: ['Own accounts', 'arrow-left-right', 'TRANSFER'],
  cash: ['Cash', 'banknote', 'SPEND'],
} as const satisfies Record<string, readonly [string, string, CategoryFlow]>;

export type PaymentKind = keyof typeof BUILT_IN_CATEGORIES;
