import type { Outlines } from './outline.ts';

export interface Geo {
  countryCode: string | null;
  /** Marketing consent has to be asked for. */
  isGdprCountry: boolean;
}

export interface OnboardingRoutes {
  '/geo': { get: { answer: Geo } };
  '/onboarding/complete': { post: { answer: unknown } };
}

export const onboardingAnswers = {
  '/geo': { isGdprCountry: 'boolean' },
} satisfies Outlines<OnboardingRoutes>;
