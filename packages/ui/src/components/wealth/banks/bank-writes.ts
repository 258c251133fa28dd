import type { RefusalError } from '@orvelle/app-core/api/read-answer.ts';
import type { Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { tDynamic } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { ownAppRefusal, refreshRetryAt } from '@orvelle/wealth/banks/refusals.ts';
import type {
  BankConnection,
  BankMergeAnswer,
  OwnBankAppForm,
  OwnBankAppSaved,
} from '@orvelle/wealth/wire/banks.ts';
import { undoReceipt } from '../writes/holding-writes.ts';
import type { WealthWrite } from '../writes/wealth-write.ts';

export const FAILED_KEY = 'wealth.banks.action_failed';

/** What all bank writes but the merge have in common: their routes take no idempotency key. */
const UNKEYED = { entry: null, freshKey: true, isRepeatable: true, fallbackKey: FAILED_KEY };

/**
 * The words for a refusal that is about the reader's own app. `redirectUrl` is the overview's, for a refusal
 * that asks for the address and does not name it.
 */
export function ownAppWords(refusal: RefusalError, t: Translator['t'], redirectUrl: string) {
  const known = ownAppRefusal(refusal);
  return known ? tDynamic({ t }, known.key, { url: redirectUrl, ...known.values }) : undefined;
}

export const refreshBank = (id: string): WealthWrite<BankConnection> => ({
  ...UNKEYED,
  send: (api) => api.wealth.banks.connections[':id'].refresh.$post({ param: { id } }),
  // There is no message, since the button says when to try again.
  explain: (refusal) => (refreshRetryAt(refusal) ? null : undefined),
  success: (t) => t('wealth.banks.refreshed'),
});

export const disconnectBank = (
  { id, institution }: BankConnection,
  deleteTransactions: boolean,
): WealthWrite => ({
  ...UNKEYED,
  send: (api) =>
    api.wealth.banks.connections[':id'].$delete({
      param: { id },
      query: { deleteTransactions: deleteTransactions ? 'true' : 'false' },
    }),
  success: (t) => t('wealth.banks.disconnected', { bank: institution.name }),
});

export const unlinkAccount = (id: string): WealthWrite => ({
  ...UNKEYED,
  send: (api) => api.wealth.banks.accounts[':id'].unlink.$post({ param: { id } }),
  success: (t) => t('wealth.banks.unlinked'),
});

export const mergeAccount = (id: string, holdingId: string): WealthWrite<BankMergeAnswer> => ({
  send: (api, idempotencyKey) =>
    api.wealth.banks.accounts[':id'].merge.$post({ param: { id }, json: { holdingId, idempotencyKey } }),
  entry: null,
  kind: `merge:${id}:${holdingId}`,
  isRepeatable: true,
  fallbackKey: FAILED_KEY,
});

export const undoMerge = (receiptId: string): WealthWrite => ({ ...undoReceipt(receiptId), ...UNKEYED });

/** The private key is only in the request's body: an `entry` would keep it after the dialog is closed. */
export const saveOwnApp = (form: OwnBankAppForm, redirectUrl: string): WealthWrite<OwnBankAppSaved> => ({
  ...UNKEYED,
  kind: 'own-app',
  send: (api) => api.wealth.banks['own-app'].$put({ json: form }),
  explain: (refusal, t) => ownAppWords(refusal, t, redirectUrl),
  success: (t, answer) =>
    t(
      answer?.warnings?.includes('INACTIVE')
        ? 'wealth.banks.own_app.inactive_warning'
        : 'wealth.banks.own_app.saved',
    ),
});

export const removeOwnApp = (): WealthWrite => ({
  ...UNKEYED,
  send: (api) => api.wealth.banks['own-app'].$delete(),
  success: (t) => t('wealth.banks.own_app.removed'),
});
