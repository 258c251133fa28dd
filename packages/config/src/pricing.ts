interface CreditsConfig {
  readonly enabled: boolean;
  readonly creditsPerUsd: number;
  /** What a payer is granted for each period. Absent: credits are only bought. */
  readonly grant?: number;
  /** Whether funds can be added by hand, and by themselves when the balance runs low. */
  readonly customPurchase: { readonly enabled: boolean; readonly autoTopUp: boolean };
}

/** Prices themselves are the hosted service's to state. */
export const pricingConfig: { readonly credits: CreditsConfig } = {
  credits: { enabled: true, creditsPerUsd: 1, customPurchase: { enabled: true, autoTopUp: true } },
};
