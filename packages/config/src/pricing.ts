/** Prices themselves are the hosted service's to state. */
export const pricingConfig: { readonly credits: { readonly enabled: boolean } } = {
  credits: { enabled: true },
};
