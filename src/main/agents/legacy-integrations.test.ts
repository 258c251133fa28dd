import { existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, expect, it, vi } from 'vitest';
import { log } from '../log.ts';
import type { AgentCore } from './agent-host.ts';
import { retireLocalIntegrations } from './legacy-integrations.ts';

const folder = mkdtempSync(join(tmpdir(), 'orvelle-'));
const file = join(folder, 'integrations.json');
afterEach(() => {
  rmSync(file, { force: true });
  vi.restoreAllMocks();
});
afterAll(() => rmSync(folder, { recursive: true }));

function retire(stored?: string, overrides: Partial<AgentCore> = {}) {
  if (stored !== undefined) writeFileSync(file, stored);
  const calls: string[] = [];
  const core: AgentCore = {
    LOCAL_SCOPE: 'local',
    configureDesktopBrand() {},
    openRuntimeState: () => ({ removeMcpServer: (scope, name) => calls.push(`remove ${scope} ${name}`) }),
    openRuntimeSecrets: (root) => calls.push(`open ${root}`),
    deleteMcpEnv: (_secrets, scope, name) => calls.push(`forget ${scope} ${name}`),
    ...overrides,
  };
  return { isDone: retireLocalIntegrations(folder, 'root', core), calls, isKept: existsSync(file) };
}

it('opens no store where no server is claimed', () => {
  expect(retire()).toEqual({ isDone: false, calls: [], isKept: false });
  expect(retire('{"credentials": {}}')).toEqual({ isDone: true, calls: [], isKept: false });
  expect(retire('[]')).toEqual({ isDone: true, calls: [], isKept: false });
});

it('withdraws the claimed servers with their credentials, then the file', () => {
  expect(retire('{"ownedMcpServers": ["a", "b"]}')).toEqual({
    isDone: true,
    calls: ['open root', 'remove local a', 'forget local a', 'remove local b', 'forget local b'],
    isKept: false,
  });
});

it.each([
  ['{"ownedMcp', 'it is not readable JSON'],
  ['null', 'it does not hold an object'],
  ['{"ownedMcpServers": null}', '`ownedMcpServers` is not a list'],
  ['{"ownedMcpServers": ["a", 1]}', '`ownedMcpServers` holds more than server names'],
])('keeps %s and says why', (stored, reason) => {
  const warn = vi.spyOn(log, 'warn').mockImplementation(() => {});
  expect(retire(stored)).toEqual({ isDone: false, calls: [], isKept: true });
  expect(warn).toHaveBeenCalledExactlyOnceWith(expect.stringContaining(`integrations.json - ${reason}, so`));
});

it('keeps the record for a later launch while the stores cannot be had', () => {
  const openRuntimeSecrets = () => {
    throw new Error('locked');
  };
  expect(retire('{"ownedMcpServers": ["a"]}', { openRuntimeSecrets })).toMatchObject({
    isDone: false,
    isKept: true,
  });
});
