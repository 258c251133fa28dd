import { CURRENCIES } from '@orvelle/wealth/currencies.ts';
import { z } from 'zod';

const MAX_PERIOD_DAYS = 3650;

export const key = z.string().min(1).max(200);
export const name = z.string().trim().min(1, 'Give it a name.').max(200);
export const label = name.max(120);
export const currency = z.enum(
  CURRENCIES.map(({ code }) => code),
  'We do not know that currency.',
);
export const periodDays = z.int().min(1).max(MAX_PERIOD_DAYS);
export const day = z.iso.date().refine((text) => text >= '1900', 'That date is too long ago.');

/** A figure or a date, as the reader typed it. */
export const typed = z.string().trim().max(100);
export const typedOrNull = typed.nullable().default(null);

export const limit = (fallback: number, most: number) =>
  z.coerce.number().int().min(1).max(most).default(fallback);
