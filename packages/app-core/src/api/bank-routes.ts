import type {
  BankConnectCompleted,
  BankConnectCompletion,
  BankConnection,
  BankConnectRequest,
  BankConnectStart,
  BankImport,
  BankInstitution,
  BankMergeAnswer,
  BankMergeRequest,
  BanksOverview,
  OwnBankAppForm,
  OwnBankAppSaved,
} from '@orvelle/wealth/wire/banks.ts';

export interface BankRoutes {
  '/wealth/banks': { get: { answer: BanksOverview } };
  '/wealth/banks/institutions': {
    get: { query: { country: string }; answer: { institutions: BankInstitution[] } };
  };
  '/wealth/banks/connect': { post: { json: BankConnectRequest; answer: BankConnectStart } };
  '/wealth/banks/connect/complete': { post: { json: BankConnectCompletion; answer: BankConnectCompleted } };
  '/wealth/banks/connections/:id': { delete: { query: { deleteTransactions: 'true' | 'false' } } };
  '/wealth/banks/connections/:id/refresh': { post: { answer: BankConnection } };
  '/wealth/banks/connections/:id/import': { get: { answer: BankImport } };
  '/wealth/banks/accounts/:id/unlink': { post: { answer: unknown } };
  '/wealth/banks/accounts/:id/merge': { post: { json: BankMergeRequest; answer: BankMergeAnswer } };
  '/wealth/banks/own-app': {
    put: { json: OwnBankAppForm; answer: OwnBankAppSaved };
    delete: { answer: unknown };
  };
}
