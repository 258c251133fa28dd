import type { Context } from 'hono';
import type { z } from 'zod';
import { wealthRefusal } from './refusal.ts';

/** The request's JSON body in the shape of `schema`, or a refusal that names the field. */
export async function readJson<Schema extends z.ZodType>(c: Context, schema: Schema) {
  const body: unknown = await c.req.json().catch(() => {
    throw wealthRefusal('validation', 'The request is not readable JSON.');
  });
  return checked(schema, body);
}

export const readQuery = <Schema extends z.ZodType>(c: Context, schema: Schema) =>
  checked(schema, c.req.query());

export function checked<Schema extends z.ZodType>(schema: Schema, input: unknown): z.output<Schema> {
  const result = schema.safeParse(input);
  if (result.success) return result.data;
  const problems = result.error.issues.map(({ path, message }) =>
    path.length > 0 ? `${path.join('.')}: ${message}` : message,
  );
  throw wealthRefusal('validation', problems.join('; '));
}
