import { SentenceError } from '@orvelle/utils/helpers/error-message.ts';
import { expect, it, vi } from 'vitest';
import { runTerminalOpen, type TerminalOpenSeams } from './terminal-open.ts';

const request = { cli: 'codex', cols: 80, rows: 24 };
const seamsOf = (readiness: Awaited<ReturnType<TerminalOpenSeams['ensureReady']>>) => ({
  ensureReady: async () => readiness,
  spawn: vi.fn(async (_: object) => 'session'),
});

it('spawns although the runtime failed to start, and passes on no empty choice', async () => {
  const seams = seamsOf({ ok: false, reason: 'start-failed', message: 'no socket' });
  const result = await runTerminalOpen(seams, {
    ...request,
    folderId: '',
    modelId: 'small',
    project: undefined,
  });
  expect(result).toEqual({ ok: true, sessionId: 'session' });
  expect(seams.spawn.mock.calls).toStrictEqual([[{ ...request, modelId: 'small' }]]);
});

it('spawns nothing for any other reason', async () => {
  const seams = seamsOf({ ok: false, reason: 'disabled', message: '' });
  expect(await runTerminalOpen(seams, request)).toStrictEqual({ ok: false, reason: 'disabled' });
  expect(seams.spawn).not.toHaveBeenCalled();
});

it("answers a failed spawn with the host's words, if it has any for the person", async () => {
  const seams = seamsOf({ ok: true });
  seams.spawn.mockRejectedValueOnce(new SentenceError('no such CLI')).mockRejectedValue(new Error('ENOENT'));
  const failed = { ok: false, reason: 'spawn-failed' };
  expect(await runTerminalOpen(seams, request)).toEqual({ ...failed, message: 'no such CLI' });
  expect(await runTerminalOpen(seams, request)).toEqual(failed);
});
