import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { readJsonFile, writeJsonFile } from '@orvelle/agent-core/json-file.ts';
import { afterAll, afterEach, expect, it, vi } from 'vitest';
import { log } from '../log.ts';
import { retireLocalIntegrations } from './legacy-integrations.ts';

const folder = mkdtempSync(join(tmpdir(), 'orvelle-'));
const file = join(folder, 'integrations.json');
const root = join(folder, 'agent-runtime');
const servers = join(root, 'state/mcp-servers.json');
afterEach(() => {
  for (const path of [file, root]) rmSync(path, { recursive: true, force: true });
  vi.restoreAllMocks();
});
afterAll(() => rmSync(folder, { recursive: true }));

function retire(stored?: string) {
  if (stored !== undefined) writeFileSync(file, stored);
  return { isDone: retireLocalIntegrations(folder, root), isKept: existsSync(file) };
}

it('touches no store where no server is claimed', () => {
  expect(retire()).toEqual({ isDone: false, isKept: false });
  expect(retire('{"credentials": {}}')).toEqual({ isDone: true, isKept: false });
  expect(retire('[]')).toEqual({ isDone: true, isKept: false });
  expect(existsSync(root)).toBe(false);
});

it('withdraws the claimed servers with their credentials, then the file', () => {
  writeJsonFile(servers, { 'local/a': {}, 'local/b': {}, 'local/own': {} });
  for (const name of ['a', 'own']) writeJsonFile(join(root, 'secrets', `mcp-env%2Flocal%2F${name}`), {});
  expect(retire('{"ownedMcpServers": ["a", "b"]}')).toEqual({ isDone: true, isKept: false });
  expect(readJsonFile(servers)).toEqual({ 'local/own': {} });
  expect(readdirSync(join(root, 'secrets'))).toEqual(['mcp-env%2Flocal%2Fown']);
});

it.each([
  ['{"ownedMcp', 'it is not readable JSON'],
  ['null', 'it does not hold an object'],
  ['{"ownedMcpServers": null}', '`ownedMcpServers` is not a list'],
  ['{"ownedMcpServers": ["a", 1]}', '`ownedMcpServers` holds more than server names'],
])('keeps %s and says why', (stored, reason) => {
  const warn = vi.spyOn(log, 'warn').mockImplementation(() => {});
  expect(retire(stored)).toEqual({ isDone: false, isKept: true });
  expect(warn).toHaveBeenCalledExactlyOnceWith(expect.stringContaining(`integrations.json - ${reason}, so`));
});

it('keeps the record for a later launch while the stores cannot be had', () => {
  mkdirSync(servers, { recursive: true });
  expect(retire('{"ownedMcpServers": ["a"]}')).toEqual({ isDone: false, isKept: true });
});
