import { CURRENCIES } from '@orvelle/wealth/currencies.ts';
import { dec } from '@orvelle/wealth/decimal.ts';
import { z } from 'zod';
import { key, typed } from '../../wealth/routes/fields.ts';
import { unmistakable } from '../../wealth/typed/figures.ts';

const CURRENCY_CODES = new Set(CURRENCIES.map(({ code }) => code));

/** A field whose name says it all needs no description. */
export const explained = <Field extends z.ZodType>(field: Field, description?: string) =>
  description ? field.describe(description) : field;

export const text = (description?: string) => explained(z.string().trim().max(200).optional(), description);

export const flag = (description?: string) => explained(z.boolean().optional(), description);

/**
 * A number or text, handed to the ledger as text: it reads "18k" and "1.200,50" itself. Models are told of the
 * number alone, which can be read in one way only.
 */
export const figureField = z
  .union([z.number(), typed], 'expected a number or a figure as text')
  .transform((given) => (typeof given === 'number' ? unmistakable(dec(String(given))) : given));

export const optionalFigure = (description?: string) => explained(figureField.optional(), description);

export const date = (description: string) =>
  typed.optional().describe(`${description} YYYY-MM-DD, or only a month or a year.`);

const currencyCode = z
  .string()
  .trim()
  .toUpperCase()
  .refine((code) => CURRENCY_CODES.has(code), 'expected a currency code such as EUR');

export const currency = (description?: string) => explained(currencyCode.optional(), description);

export const limit = (fallback: number, most: number) => z.int().min(1).max(most).default(fallback);

export const cursor = text('The nextCursor of the last page.');

export const holdingFields = {
  holding_id: text('From wealth_search.'),
  holding: text('Or its exact name.'),
};

export const idempotencyKey = key.describe(
  'New and random for each change. The same again only for a retry, or after a preview.',
);

/** For a change that does no harm when it is made twice. */
export const optionalKey = key.optional().describe('New for each change.');

export const previewFlag = flag('Shows the change and writes nothing.');

export const confirmToken = text("The preview's confirmToken, once the user agrees.");
