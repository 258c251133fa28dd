import { expect, it } from 'vitest';
import { captureFirstLine, emptyFirstLineCapture } from './first-line.ts';

it.each([
  ['arrow keys of either kind', 'a\x1b[1;5Cb\x1bOAc\r', ['abc']],
  ['a bracketed paste', '\x1b[200~pasted\x1b[201~\r', ['pasted']],
  ['corrections', 'abx\x7f\b\x03c\n', ['ac']],
  ['reports of the emulator', '\x1b]11;rgb:0/0/0\x07\x1bP>|x\x1b\\hi\r', ['hi']],
  ['a blank line, and a second one', ' \rone\rtwo\r', ['one']],
  ['a long line', `${'x'.repeat(300)}\r`, ['x'.repeat(200)]],
  ['no Enter', 'waiting', []],
])('finds the first line among %s, however it is cut', (_, typed, lines) => {
  for (const chunks of [[typed], [...typed]]) {
    let capture = emptyFirstLineCapture();
    const found = chunks.flatMap((chunk) => {
      const { next, line } = captureFirstLine(capture, chunk);
      capture = next;
      return line ?? [];
    });
    expect(found).toEqual(lines);
  }
});
