import type { DecimalString } from '@orvelle/wealth/decimal.ts';
import type { ExpectedReturn, HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';

/** The holding that the rate dialog is opened on. */
export interface RateTarget {
  holdingId: string;
  name: string;
  currency: string;
  debt: boolean;
  valueNative: DecimalString | null;
  /** Through every wrapper around it, as the service counts what it pays. */
  yourSharePercent: DecimalString;
  current: ExpectedReturn | null;
}

export const rateTargetOf = (detail: HoldingDetail): RateTarget => ({
  holdingId: detail.id,
  name: detail.name,
  currency: detail.currency,
  debt: detail.type.side === 'LIABILITY',
  valueNative: detail.value.native,
  yourSharePercent: detail.countedSharePercent,
  current: detail.facts.expectedReturn,
});

/** The service takes an asset's zero as no rate at all, while a debt may well be free of interest. */
export const removesRate = (typedPercent: string, { debt }: RateTarget) =>
  !debt && /^0+(?:[.,]0*)?\s*%?$/.test(typedPercent.trim());
