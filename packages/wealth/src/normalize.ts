/**
 * Free text as lower-case words of a-z and 0-9. Accented letters break words rather than fold,
 * because the service's matcher reads them so and both sides must find the same types.
 */
export function normalizeText(text: string): string {
  return text
    .toLowerCase()
    .replaceAll('&', ' and ')
    .replace(/[^a-z0-9]+/g, ' ')
    .trim();
}

/** For a search that minds neither case nor accents. */
export const folded = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();
