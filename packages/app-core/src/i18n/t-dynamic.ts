import type { KeyIn, MessageGroup, MessageKey } from '@orvelle/i18n/lib/message-key.ts';

export type TranslationValues = Record<string, string | number | Date>;

export type Translate<Key = MessageKey> = (key: Key, values?: TranslationValues) => string;

/** What a shared screen takes in place of the host's formatter. */
export interface Translator<Key = MessageKey> {
  t: Translate<Key>;
}

/** Translates the keys below one group. */
export const groupText =
  <Group extends MessageGroup>({ t }: Translator, group: Group): Translate<KeyIn<Group>> =>
  (key, values) =>
    t([group, key].join('.') as MessageKey, values);

/** Translates a key that is known only at run time, as it came. `isDev` only turns the warning on. */
export function tDynamic(
  translator: Translator,
  key: string,
  values?: TranslationValues,
  isDev = false,
): string {
  // Keys from data rows are not always the text their type promises.
  if (isDev && (typeof key !== 'string' || !key.includes('.'))) {
    console.warn(`[tDynamic] suspicious key: ${JSON.stringify(key)}`);
  }
  return translator.t(key as MessageKey, values);
}
