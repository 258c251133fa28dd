import { isObjectLike, isRecord } from '@orvelle/utils/helpers/records.ts';
import type { AnalyticsMessage } from '../../bridge/payloads/desktop.ts';

const MAX_ID_LENGTH = 200;
const MAX_PROPERTIES = 40;
const MAX_KEY_LENGTH = 64;
const EVENT_NAME = /^\$?[a-z][a-z0-9_]{0,63}$/;

type Property = [key: string, value: string | number | boolean];

const isId = (value: unknown): value is string =>
  typeof value === 'string' && value.length > 0 && value.length <= MAX_ID_LENGTH;

const isProperty = (entry: [string, unknown]): entry is Property =>
  entry[0].length <= MAX_KEY_LENGTH && ['string', 'number', 'boolean'].includes(typeof entry[1]);

function parseProperties(value: unknown) {
  if (!isRecord(value)) return null;
  const entries = Object.entries(value);
  return entries.length <= MAX_PROPERTIES && entries.every(isProperty) ? Object.fromEntries(entries) : null;
}

/** Builds the message anew from the fields it knows, so that nothing else travels on. */
export function parseAnalyticsMessage(raw: unknown): AnalyticsMessage | null {
  if (!isObjectLike(raw)) return null;
  const { kind, distinctId, anonymousId, event, identified } = raw;
  if (!isId(distinctId)) return null;
  if (kind === 'identify') return isId(anonymousId) ? { kind, distinctId, anonymousId } : null;
  if (kind !== 'capture' || typeof identified !== 'boolean') return null;
  if (typeof event !== 'string' || !EVENT_NAME.test(event)) return null;
  const properties = parseProperties(raw.properties);
  return properties && { kind, distinctId, event, properties, identified };
}
