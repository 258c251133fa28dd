import fs, { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { replaceFile } from './replace-file.ts';

let folder: string;
let path: string;
let draft: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'replace-file-'));
  path = join(folder, 'chat.json');
  draft = join(folder, 'draft');
  writeFileSync(path, 'old');
  writeFileSync(draft, 'new');
});
afterEach(() => {
  vi.restoreAllMocks();
  syncBuiltinESMExports();
  rmSync(folder, { recursive: true });
});

function refuseRename(code: string, times: number) {
  const { renameSync } = fs;
  vi.spyOn(fs, 'renameSync').mockImplementation((...paths) => {
    if (times-- > 0) throw Object.assign(new Error(code), { code });
    renameSync(...paths);
  });
  syncBuiltinESMExports();
}

it('waits until nobody reads the old file', () => {
  refuseRename('EPERM', 3);
  replaceFile(path, draft);
  expect(readFileSync(path, 'utf8')).toBe('new');
});

it.each([
  ['EBUSY', Number.POSITIVE_INFINITY],
  ['ENOSPC', 1],
])('gives up on %s, which comes %d times', (code, times) => {
  refuseRename(code, times);
  expect(() => replaceFile(path, draft)).toThrow(code);
  expect(readFileSync(path, 'utf8')).toBe('old');
});
