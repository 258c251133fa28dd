// An unpackaged build has no signature of its own, and the macOS keychain would ask the person for permission
// again and again. So its secrets lie in a file.
// See https://www.electronjs.org/docs/latest/tutorial/code-signing#macos-apis-that-require-code-signing.
import { chmodSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { replaceFile } from '@orvelle/agent-core/replace-file.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';

const DEV_SECRETS_FILE = 'dev-secrets.json';
const OWNER_ONLY = 0o600;

export const secretsPath = (dir: string) => resolve(dir, DEV_SECRETS_FILE);

export const getDevSecret = (dir: string, key: string) => load(dir).get(key) ?? null;

export const setDevSecret = (dir: string, key: string, value: string) =>
  persist(dir, load(dir).set(key, value));

export function removeDevSecret(dir: string, key: string) {
  const secrets = load(dir);
  if (secrets.delete(key)) persist(dir, secrets);
}

/**
 * Removes a secret that must go even when nothing can be written. A full disk still lets a file be removed,
 * and the other secrets go with it.
 */
export function eraseDevSecret(dir: string, key: string) {
  if (load(dir).has(key)) rmSync(secretsPath(dir));
}

/** A missing or damaged file is an empty one. */
function load(dir: string): Map<string, string> {
  try {
    const content: unknown = JSON.parse(readFileSync(secretsPath(dir), 'utf8'));
    const entries = isRecord(content) ? Object.entries(content) : [];
    return new Map(entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string'));
  } catch {
    return new Map();
  }
}

/** A crash before the rename leaves the earlier file whole. */
function persist(dir: string, secrets: Map<string, string>) {
  const temporary = `${secretsPath(dir)}.tmp`;
  mkdirSync(dir, { recursive: true });
  const text = `${JSON.stringify(Object.fromEntries(secrets), null, 2)}\n`;
  writeFileSync(temporary, text, { mode: OWNER_ONLY, flush: true });
  chmodSync(temporary, OWNER_ONLY); // a file left by an interrupted write keeps the mode it had
  replaceFile(secretsPath(dir), temporary);
}
