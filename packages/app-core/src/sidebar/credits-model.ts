import { desktopConfig } from '@orvelle/config/desktop.ts';
import { pricingConfig } from '@orvelle/config/pricing.ts';
import { type CreditBalanceTone, creditToneHintKey } from '@orvelle/utils/helpers/credits.ts';

/** The hint and the button carry the urgency, not a warning colour. The loud button is for when nothing works. */
export const creditsDisplayModel = (tone: CreditBalanceTone) =>
  ({
    toneClass: tone === 'ok' ? 'text-primary' : 'text-foreground',
    hintKey: creditToneHintKey(tone),
    buttonVariant: tone === 'empty' || tone === 'debt' ? 'default' : 'secondary',
  }) as const;

export interface PlanCredits {
  /** The part of the balance that expires with the period. */
  planCredits?: number | null;
  planExpiresAt?: Date | string | number | null;
}

/** Nothing where the line would say "0 of these", or would have to guess the day. */
export function planCreditsReset({
  planCredits,
  planExpiresAt,
}: PlanCredits): { count: number; date: Date } | null {
  const count = Math.round((planCredits ?? 0) * 100) / 100;
  if (!Number.isFinite(count) || count <= 0 || planExpiresAt == null) return null;
  const date = planExpiresAt instanceof Date ? planExpiresAt : new Date(planExpiresAt);
  return Number.isNaN(date.getTime()) ? null : { count, date };
}

/** Only the assistant spends them. */
export const canSpendCredits = () => pricingConfig.credits.enabled && desktopConfig.agents.enabled;

/** @public */
export const hasCredits = (credits: number | null | undefined, amount: number) => (credits ?? 0) >= amount;
