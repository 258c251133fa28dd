// The messages of the rules are keys of the catalogue: the form translates them, and analytics count them.

import { narrowed } from '@orvelle/wealth/typed-number.ts';
import * as z from 'zod/mini';

const EARLIEST_BIRTH_YEAR = 1900;
const MINIMUM_AGE = 13;
const THIS_YEAR = new Date().getUTCFullYear();

const isBirthYear = (text: string) =>
  /^\d{4}$/.test(text) && Number(text) >= EARLIEST_BIRTH_YEAR && Number(text) <= THIS_YEAR - MINIMUM_AGE;

const onboardingSchema = z.object({
  name: z
    .string()
    .check(
      z.trim(),
      z.minLength(1, 'onboarding.name_error_required'),
      z.minLength(2, 'onboarding.name_error_too_short'),
    ),
  country: z.string().check(z.minLength(1, 'onboarding.country_error_required')),
  phone: z.optional(z.string().check(z.trim())),
  marketingOptIn: z._default(z.boolean(), false),
});

const buildOnboardingSchema = () => onboardingSchema;

export const wealthOnboardingSchema = z.extend(buildOnboardingSchema(), {
  baseCurrency: z.string().check(z.minLength(3, 'wealth.onboarding.base_currency_error')),
  birthYear: z.string().check(
    z.trim(),
    z.overwrite(narrowed),
    z.refine((text) => text === '' || isBirthYear(text), 'wealth.onboarding.birth_year_error'),
  ),
});

export type OnboardingInput = z.input<typeof wealthOnboardingSchema>;
export type OnboardingValues = z.output<typeof wealthOnboardingSchema>;

const requiredForSubmit = z.pick(onboardingSchema, { name: true, country: true });

/** Whether the form can be sent off. What is wrong with its other fields is only said after that. */
export const isFormReady = (values: unknown) => requiredForSubmit.safeParse(values).success;
