import { existsSync, mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, vi } from 'vitest';
import { spawnPtySession } from './pty-session.ts';

vi.mock('@lydell/node-pty', () => ({
  spawn() {
    throw new Error('File not found');
  },
}));

it('leaves no secret behind when the system refuses to start a CLI, as Windows and macOS may', async () => {
  const privateFolder = mkdtempSync(join(tmpdir(), 'orvelle-'));
  const launch = { program: 'cli', args: [], env: {}, cwd: '/', privateFolder };
  await expect(spawnPtySession(launch, 80, 24)).rejects.toThrow('File not found');
  expect(existsSync(privateFolder)).toBe(false);
});
