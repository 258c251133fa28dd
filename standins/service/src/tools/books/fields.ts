import { CURRENCIES } from '@orvelle/wealth/currencies.ts';
import { dec } from '@orvelle/wealth/decimal.ts';
import { z } from 'zod';
import { key, typed } from '../../wealth/routes/fields.ts';
import { unmistakable } from '../../wealth/typed/figures.ts';

const CURRENCY_CODES = new Set(CURRENCIES.map(({ code }) => code));

export const text = (description: string) => z.string().trim().max(200).optional().describe(description);

export const flag = (description: string) => z.boolean().optional().describe(description);

/** A number or text, handed to the ledger as text: it reads "18k" and "1.200,50" itself. */
export const figureField = z
  .union([z.number(), typed], 'expected a number or a figure as text')
  .transform((given) => (typeof given === 'number' ? unmistakable(dec(String(given))) : given));

export const figure = (description: string) => figureField.optional().describe(description);

export const date = (description: string) =>
  typed.optional().describe(`${description} YYYY-MM-DD, a month, a year or "yesterday"; never a future day.`);

export const currency = (description: string) =>
  z
    .string()
    .trim()
    .toUpperCase()
    .refine((code) => CURRENCY_CODES.has(code), 'expected a currency code such as EUR')
    .optional()
    .describe(description);

export const limit = (fallback: number, most: number) =>
  z.int().min(1).max(most).default(fallback).describe('How many to answer at most.');

export const cursor = text('The nextCursor of the page before.');

export const holdingFields = {
  holding_id: text("The holding's id, from wealth_search."),
  holding: text("The holding's exact name, in place of holding_id."),
};

export const idempotencyKey = key.describe(
  'Invent one for each thing the user wants done, and send the same one on a retry and after a preview.',
);

export const previewFlag = flag('True shows what would be written and writes nothing.');

export const confirmToken = text('The confirmToken of the preview that the user agreed to.');
