/** The longest prefix of at most `maxUnits` UTF-16 units that cuts no character in two. */
export function clipToCodePoints(text: string, maxUnits: number): string {
  if (text.length <= maxUnits) return text;
  let clipped = '';
  for (const character of text) {
    if (clipped.length + character.length > maxUnits) break;
    clipped += character;
  }
  return clipped.replace(/\p{M}+$/u, '');
}

/** `maxLength` counts the text, not the dots. */
export function truncateText(text: string, maxLength: number): string {
  return text.length <= maxLength ? text : `${clipToCodePoints(text, maxLength).trim()}...`;
}

/** Not a sanitiser: show the result as text only. */
export function stripHtml(html: string): string {
  return html
    .replace(/<[^>]*>/g, '')
    .replaceAll('&nbsp;', ' ')
    .trim();
}
