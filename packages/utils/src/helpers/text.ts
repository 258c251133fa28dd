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

/** The last step of a path from any platform. A root is its own name. */
export const basename = (path: string) => path.split(/[/\\]/).findLast(Boolean) ?? path;

export const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1);
