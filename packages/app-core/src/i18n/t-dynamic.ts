export type TranslationValues = Record<string, string | number | Date>;

/** What a shared screen takes in place of the host's formatter. */
export interface Translator {
  t(key: string, values?: TranslationValues): string;
}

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
  return translator.t(key, values);
}
