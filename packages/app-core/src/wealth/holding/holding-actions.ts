import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';

interface Standing {
  isLive: boolean;
  isDebt: boolean;
  isSold: boolean;
  hasSaleReceipt: boolean;
  isLivePriced: boolean;
  canUseAi: boolean;
}

/** What a holding's page offers a reader who may write, and when. */
const OFFERED_WHEN = {
  // The service refuses to restore a sold holding: its proceeds would count twice.
  undoSale: ({ isLive, isSold, hasSaleReceipt }) => !isLive && isSold && hasSaleReceipt,
  restore: ({ isLive, isSold }) => !isLive && !isSold,
  recordValue: ({ isLive, isLivePriced }) => isLive && !isLivePriced,
  recordQuantity: ({ isLive, isLivePriced }) => isLive && isLivePriced,
  recordIncome: ({ isLive, isDebt }) => isLive && !isDebt,
  rename: () => true,
  ask: ({ canUseAi }) => canUseAi,
  setReminder: () => true,
  sell: ({ isLive, isDebt }) => isLive && !isDebt,
  archive: ({ isLive }) => isLive,
  changeType: ({ isLive }) => isLive,
  changeRate: ({ isLive }) => isLive,
  changeCurrency: ({ isLive }) => isLive,
} satisfies Record<string, (standing: Standing) => boolean>;

export type HoldingAction = keyof typeof OFFERED_WHEN;

const HOLDING_ACTIONS = Object.keys(OFFERED_WHEN) as HoldingAction[];

export const isLive = ({ status }: HoldingDetail) => status !== 'ARCHIVED';

export const isDebt = ({ type }: HoldingDetail) => type.side === 'LIABILITY';

export function offeredActions(
  detail: HoldingDetail,
  { readOnly, canUseAi }: { readOnly: boolean; canUseAi: boolean },
): ReadonlySet<HoldingAction> {
  const standing = {
    isLive: isLive(detail),
    isDebt: isDebt(detail),
    isSold: detail.sold,
    hasSaleReceipt: detail.saleReceiptId != null,
    isLivePriced: detail.livePriced,
    canUseAi,
  };
  return new Set(readOnly ? [] : HOLDING_ACTIONS.filter((action) => OFFERED_WHEN[action](standing)));
}

/** Where a feed knows the price, nobody records the value, only how many are held. */
export const valueAction = ({ livePriced }: HoldingDetail) => (livePriced ? 'adjust' : 'valuation');
