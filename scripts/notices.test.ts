import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'rolldown';
import { expect, it, onTestFinished } from 'vitest';
import { noticeCollector } from './notices.ts';

it('gives the licence of each library and font that a bundle holds, and of no other', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'notices-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const { plugin, write } = noticeCollector();
  const font = '../../node_modules/@fontsource-variable/geist-mono/files/geist-mono-latin-wght-normal.woff2';
  await build({
    cwd: join(import.meta.dirname, '..'),
    input: '\0entry',
    write: false,
    plugins: [
      {
        name: 'entry',
        resolveId: (id) => (id === '\0entry' ? id : null),
        load(id) {
          if (id !== '\0entry') return null;
          this.emitFile({ type: 'asset', name: 'font.woff2', originalFileName: font, source: 'font' });
          return `import { clsx } from 'clsx'; console.log(clsx('a'));`;
        },
      },
      plugin,
    ],
  });
  write(join(folder, 'notices.txt'));
  const text = readFileSync(join(folder, 'notices.txt'), 'utf8');
  expect(text.match(/^\S+ \S+ \(.+\)$/gm)).toEqual([
    expect.stringMatching(/^@fontsource-variable\/geist-mono .*\(OFL-1.1\)$/),
    expect.stringMatching(/^@lydell\/node-pty /),
    expect.stringMatching(/^clsx .*\(MIT\)$/),
    expect.stringMatching(/^tailwindcss /),
  ]);
  expect(text).toContain('SIL OPEN FONT LICENSE');
  expect(text).toContain('Copyright (c) Luke Edwards');
});
