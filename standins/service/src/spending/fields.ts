import { MAX_CATEGORY_NAME_LENGTH, MAX_NOTE_LENGTH } from '@orvelle/wealth/wire/spending.ts';
import { z } from 'zod';
import { day, name } from '../wealth/routes/fields.ts';

export const periodDay = day.refine((text) => text < '2200', 'That date is too far ahead.');

export const calendarGranularity = z.enum(['week', 'month', 'year']);

export const categoryName = name.max(MAX_CATEGORY_NAME_LENGTH);

export const note = z.string().trim().max(MAX_NOTE_LENGTH);

export const amountBound = z.string().regex(/^\d{1,30}(\.\d{1,30})?$/);

/** A household pays well over a hundred payees in half a year, and its cheapest subscription comes last. */
export const MAX_GROUPS = 500;
