import { chooseSupportProvider } from '@orvelle/config/support-providers.ts';

/** The live chat that this build loads, if any. */
export const supportProvider = (isDev: boolean) => chooseSupportProvider({ isDev });
