interface CreditsConfig {
  readonly enabled: boolean;
  /** What a payer is granted for each period. Absent: credits are only bought. */
  readonly grant?: number;
}

/** Prices themselves are the hosted service's to state. */
export const pricingConfig: { readonly credits: CreditsConfig } = { credits: { enabled: true } };
