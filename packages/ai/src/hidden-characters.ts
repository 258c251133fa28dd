// A person must see exactly what they approve, so characters that hide or reorder text are
// written out, such as "[U+202E]".

/**
 * Control, format and separator characters, those without a public meaning, and letters that are drawn as a
 * blank.
 */
const HIDDEN_CHARACTER = /[\p{Cc}\p{Cf}\p{Cs}\p{Co}\p{Cn}\p{Z}\u115F\u1160\u2800\u3164\uFFA0]/u;

const INVISIBLE_MARKS = [
  [0x034f, 0x034f],
  [0x17b4, 0x17b5],
  [0x180b, 0x180f],
  [0xfe00, 0xfe0f],
  [0xe0100, 0xe01ef],
] as const;

const codePointOf = (char: string) => char.codePointAt(0) ?? 0;
const markerOf = (char: string) => `[U+${codePointOf(char).toString(16).toUpperCase().padStart(4, '0')}]`;

function isHiddenCharacter(char: string): boolean {
  if (char === ' ' || char === '\n') return false;
  const code = codePointOf(char);
  return HIDDEN_CHARACTER.test(char) || INVISIBLE_MARKS.some(([from, to]) => code >= from && code <= to);
}

/**
 * Writes hidden characters out. Line breaks are marked too, except with "keep": that is for serialised JSON,
 * where the only real ones are its layout.
 */
export function revealHiddenCharacters(
  text: string,
  { lineBreaks = 'mark' }: { lineBreaks?: 'keep' | 'mark' } = {},
): string {
  const chars = [...text];
  const first = chars.findIndex((char) => char !== ' ');
  const last = chars.findLastIndex((char) => char !== ' ');
  const revealed = chars
    .map((char, index) => (index < first || index > last || isHiddenCharacter(char) ? markerOf(char) : char))
    .join('');
  return lineBreaks === 'keep' ? revealed : revealed.replaceAll('\n', '↵\n');
}

/**
 * For a figure or date that our own formatter has written into a text that a person approves. It puts
 * no-break spaces into it, and in Hebrew, Arabic or Persian also marks of direction. All of them would be
 * written out like those of a stranger's text.
 */
export const plainFigure = (figure: string) =>
  figure.replace(/[\u00A0\u202F]/g, ' ').replace(/[\u061C\u200E\u200F]/g, '');
