import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { getDevSecret, removeDevSecret, secretsPath, setDevSecret } from './dev-secrets.ts';

let dir: string;
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'orvelle-secrets-'));
});
afterEach(() => rmSync(dir, { recursive: true }));

it('writes for the owner alone, even over a temporary file that others could read', () => {
  writeFileSync(secretsPath(dir), '{"kept": "k", "dropped": 1}');
  writeFileSync(`${secretsPath(dir)}.tmp`, 'left over', { mode: 0o644 });
  setDevSecret(dir, 'authToken', 't');
  expect(readFileSync(secretsPath(dir), 'utf8')).toBe('{\n  "kept": "k",\n  "authToken": "t"\n}\n');
  expect(statSync(secretsPath(dir)).mode & 0o777).toBe(0o600);
  expect(readdirSync(dir)).toEqual(['dev-secrets.json']);
});

it.each(['5', 'null', '["a"]', '{"authToken": 1}', '{"authTok'])(
  'reads %s as empty and leaves it alone',
  (text) => {
    writeFileSync(secretsPath(dir), text);
    expect(getDevSecret(dir, 'authToken')).toBeNull();
    removeDevSecret(dir, 'authToken');
    expect(readFileSync(secretsPath(dir), 'utf8')).toBe(text);
  },
);
