import { globSync, mkdirSync, mkdtempSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { migrateLegacyWorkFolders } from './legacy-work-folders.ts';

it('moves old work without overwriting any or following a link, and tries again what has failed', () => {
  const root = mkdtempSync(join(tmpdir(), 'work-'));
  onTestFinished(() => rmSync(root, { recursive: true }));
  const work = (path: string) => join(root, 'work', path);
  const warn = vi.fn();
  migrateLegacyWorkFolders(root, 'agent', { warn });
  for (const file of [
    'free/tessalund/a',
    'empty/tessalund/b',
    'used/tessalund/c',
    'used/agent/d',
    '../out/tessalund/e',
  ]) {
    mkdirSync(dirname(work(file)), { recursive: true });
    writeFileSync(work(file), '');
  }
  for (const folder of ['empty/agent', 'planted']) mkdirSync(work(folder));
  symlinkSync(work('../out'), work('linked'));
  symlinkSync(work('../out'), work('planted/tessalund'));

  function rename(from: string, to: string) {
    if (from === work('empty/tessalund')) throw new Error('busy');
    renameSync(from, to);
  }
  migrateLegacyWorkFolders(root, 'agent', { warn, rename });
  expect(globSync('*/agent/*', { cwd: work('') }).sort()).toEqual(['free/agent/a', 'used/agent/d']);
  mkdirSync(work('empty/agent'));
  migrateLegacyWorkFolders(root, 'agent', { warn });
  expect(globSync('*/agent/*', { cwd: work('') }).sort()).toEqual([
    'empty/agent/b',
    'free/agent/a',
    'used/agent/d',
  ]);
  expect(globSync('out/*/*', { cwd: root })).toEqual(['out/tessalund/e']);
  expect(warn.mock.calls).toEqual([
    [`runtime: could not move the work folder at ${work('empty/tessalund')}: busy`],
  ]);
});
