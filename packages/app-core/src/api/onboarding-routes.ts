import type { Outlines } from './outline.ts';

export interface Geo {
  countryCode?: string | null;
  /** Whether a person there has to be asked before they get marketing e-mails. */
  isGdprCountry: boolean;
}

export interface OnboardingRoutes {
  '/geo': { get: { answer: Geo } };
  '/onboarding/complete': { post: { answer: unknown } };
}

export const onboardingAnswers = {
  '/geo': { isGdprCountry: 'boolean' },
} satisfies Outlines<OnboardingRoutes>;
