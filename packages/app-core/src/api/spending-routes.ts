import type {
  CategoryPatch,
  CategoryRule,
  PeriodQuery,
  SpendingCategory,
  SpendingOverview,
  SpendingTransaction,
  TransactionPage,
  TransactionPatch,
  TransactionQuery,
} from '@orvelle/wealth/wire/spending.ts';

export interface SpendingRoutes {
  '/wealth/spending/overview': { get: { query: PeriodQuery; answer: SpendingOverview } };
  '/wealth/spending/transactions': { get: { query: TransactionQuery; answer: TransactionPage } };
  '/wealth/spending/transactions/:id': { patch: { json: TransactionPatch; answer: SpendingTransaction } };

  '/wealth/spending/categories': {
    get: { answer: { categories: SpendingCategory[] } };
    post: { json: { name: string }; answer: SpendingCategory };
  };
  '/wealth/spending/categories/:id': { patch: { json: CategoryPatch; answer: SpendingCategory } };
  '/wealth/spending/categories/:id/merge': { post: { json: { intoId: string }; answer: { moved: number } } };
  '/wealth/spending/rules': { get: { answer: { rules: CategoryRule[] } } };
  '/wealth/spending/rules/:id': { delete: { answer: unknown } };
}
