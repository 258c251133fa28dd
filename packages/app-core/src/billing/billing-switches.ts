import { config } from '@orvelle/config/app-config.ts';
import { pricingConfig } from '@orvelle/config/pricing.ts';

export const paymentEnabled = config.payment.enabled;
export const customPurchaseEnabled = pricingConfig.credits.customPurchase.enabled;
export const autoTopUpFeatureEnabled = pricingConfig.credits.customPurchase.autoTopUp;
export const automationMinutesShown = paymentEnabled && config.ai.enabled && config.ai.userAutomations;
