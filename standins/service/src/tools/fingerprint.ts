import { createHash } from 'node:crypto';
import { isRecord } from '@orvelle/utils/helpers/records.ts';

/** JSON with the keys of every record in order, so that equal values give equal text. */
export const canonical = (value: unknown): string =>
  JSON.stringify(value, (_key, inner: unknown) =>
    isRecord(inner) ? Object.fromEntries(Object.entries(inner).sort(([a], [b]) => (a < b ? -1 : 1))) : inner,
  );

export const fingerprint = (...values: unknown[]) =>
  createHash('sha256').update(canonical(values)).digest('hex');
