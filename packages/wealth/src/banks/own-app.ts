/** The provider's own pages, the same for every deployment. */
export const OWN_BANK_APP_SITE = 'https://enablebanking.com';
export const OWN_BANK_APP_CONTROL_PANEL = `${OWN_BANK_APP_SITE}/cp/applications`;

const PRIVATE_KEY_BLOCK = /-----BEGIN [A-Z ]*PRIVATE KEY-----.+-----END [A-Z ]*PRIVATE KEY-----/s;

/** Whether "Connect a bank" must first guide the reader through setting up a provider app of their own. */
export function needsOwnAppSetup(overview: {
  countries: readonly unknown[];
  ownApp: { available: boolean; app?: object | null };
}): boolean {
  return overview.countries.length === 0 && overview.ownApp.available && !overview.ownApp.app;
}

/** Tests only the shape, so that a wrong paste is never sent. The service checks the key itself. */
export const looksLikePrivateKey = (text: string): boolean => PRIVATE_KEY_BLOCK.test(text);
