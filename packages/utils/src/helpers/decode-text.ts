const MARKS: [encoding: string, ...mark: number[]][] = [
  ['utf-8', 0xef, 0xbb, 0xbf],
  ['utf-16le', 0xff, 0xfe],
  ['utf-16be', 0xfe, 0xff],
];

/**
 * Reads the bytes of a text file. Many banks and spreadsheets save a statement in an encoding of Windows, and read as
 * UTF-8 it would lose every "ü" and "€". But a single broken byte does not make a file one of those: read as Windows
 * text, the "€" of a UTF-8 file would become "â‚¬".
 */
export function decodeText(bytes: Uint8Array): string {
  const decode = (encoding: string, fatal = false) => new TextDecoder(encoding, { fatal }).decode(bytes);
  const marked = MARKS.find(([, ...mark]) => mark.every((byte, place) => bytes[place] === byte));
  if (marked) return decode(marked[0]);
  try {
    return decode('utf-8', true);
  } catch {
    const text = decode('utf-8');
    const hasUtf8 = /[^\p{ASCII}\uFFFD]/u.test(text);
    return hasUtf8 ? text : decode('windows-1252');
  }
}
