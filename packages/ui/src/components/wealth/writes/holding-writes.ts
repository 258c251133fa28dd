// The writes that more than one surface makes, so that all of them report in the same words.
import type { HoldingChange, HoldingPatchAnswer } from '@orvelle/wealth/wire/holding-writes.ts';
import type { WealthWrite } from './wealth-write.ts';

interface NamedHolding {
  id: string;
  name: string;
}

type Patch = WealthWrite<HoldingPatchAnswer>;

export const patchHolding = (
  id: string,
  change: HoldingChange,
  manner?: Omit<Patch, 'send' | 'entry'>,
): Patch => ({
  send: (api, idempotencyKey) =>
    api.wealth.holdings[':id'].$patch({ param: { id }, json: { idempotencyKey, ...change } }),
  entry: change,
  kind: `patch:${id}`,
  holding: () => id,
  isRepeatable: true,
  ...manner,
});

/** "Still correct". Saying so twice does no harm, so it carries no key. */
export const confirmHolding = (
  { id, name }: NamedHolding,
  refusal: WealthWrite['refusal'] = 'code',
): WealthWrite => ({
  send: (api) => api.wealth.holdings[':id'].confirm.$post({ param: { id }, json: {} }),
  entry: null,
  kind: `confirm:${id}`,
  freshKey: true,
  isRepeatable: true,
  refusal,
  fallbackKey: 'wealth.freshness.confirm_failed',
  success: (t) => t('wealth.freshness.confirmed'),
  about: name,
});

export const archiveHolding = ({ id, name }: NamedHolding): WealthWrite => ({
  send: (api, idempotencyKey) =>
    api.wealth.holdings[':id'].archive.$post({ param: { id }, json: { idempotencyKey } }),
  entry: null,
  kind: `archive:${id}`,
  isRepeatable: true,
  refusal: 'code',
  success: (t) => t('wealth.toast.archived', { name }),
});

export const restoreHolding = ({ id, name }: NamedHolding): WealthWrite => ({
  send: (api, idempotencyKey) =>
    api.wealth.holdings[':id'].restore.$post({ param: { id }, json: { idempotencyKey } }),
  entry: null,
  kind: `restore:${id}`,
  isRepeatable: true,
  success: (t) => t('wealth.toast.restored', { name }),
});

/** Takes back every row that one write made. */
export const undoReceipt = (receiptId: string, refusal?: WealthWrite['refusal']): WealthWrite => ({
  send: (api, idempotencyKey) =>
    api.wealth.undo[':receiptId'].$post({ param: { receiptId }, json: { idempotencyKey } }),
  entry: null,
  kind: `undo:${receiptId}`,
  isRepeatable: true,
  refusal,
  success: (t) => t('wealth.toast.undone'),
});
