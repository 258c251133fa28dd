import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { app } from 'electron';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { runtimeDataRoot, stagedAppConfigPath } from '../agents/runtime-data.ts';
import { log } from '../log.ts';
import { startRuntimeOnly } from './start-runtime-only.ts';

let steps: unknown[];
const note = (...step: unknown[]) => void steps.push(step.join(' '));

beforeEach(() => {
  steps = [];
  app.setPath('userData', mkdtempSync(join(tmpdir(), 'orvelle-')));
  mkdirSync(runtimeDataRoot());
  vi.spyOn(app, 'exit').mockImplementation((code) => note('exit', code));
  for (const level of ['info', 'error'] as const) vi.spyOn(log, level).mockImplementation(note);
});
afterEach(() => {
  rmSync(app.getPath('userData'), { recursive: true });
  vi.restoreAllMocks();
});

it.each([undefined, '', '{"productId": "orv', '[]', '{"productId": ""}', '{"productId": 7}'])(
  'exits with 70 when the staged configuration is %j',
  async (staged) => {
    if (staged !== undefined) writeFileSync(stagedAppConfigPath(), staged);
    await startRuntimeOnly();
    expect(steps).toEqual([
      'serve: no staged app config, so there is no product identity to serve; exiting',
      'exit 70',
    ]);
  },
);

it('exits with 70 when the runtime does not start', async () => {
  writeFileSync(stagedAppConfigPath(), '{"productId": "orvelle"}');
  await startRuntimeOnly({ startRuntimeForLogin: () => Promise.reject(new Error('socket taken')) });
  expect(steps).toEqual(['serve: could not start the agent runtime at login socket taken', 'exit 70']);
});

it('lets go of the runtime before it exits', async () => {
  writeFileSync(stagedAppConfigPath(), '{"productId": "orvelle"}');
  await startRuntimeOnly({
    startRuntimeForLogin: async (productId) => ({
      socketPath: `/run/${productId}.sock`,
      shutdown: (policy) => Promise.resolve().then(() => note(policy)),
    }),
  });
  expect(steps).toEqual([
    'detach',
    'serve: agent runtime is serving /run/orvelle.sock; the launcher is exiting',
    'exit 0',
  ]);
});
