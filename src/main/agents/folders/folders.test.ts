import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { expect, it, onTestFinished, vi } from 'vitest';
import { listFolderFiles, rankFolderFiles, walkFolder } from './folder-files.ts';
import { createProjectFolders, type FolderHost } from './project-folders.ts';

vi.mock('../agents-gate.ts', () => ({ requireProjectsEnabled() {} }));

const PROJECT = 'project0001';

function folderWith(...files: string[]) {
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'folder-')));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  for (const file of files) {
    mkdirSync(dirname(join(folder, file)), { recursive: true });
    writeFileSync(join(folder, file), '');
  }
  return folder;
}

const foldersAnswering = (status: number, body: string, host: Partial<FolderHost> = {}) =>
  createProjectFolders({
    pick: async () => folderWith(),
    drive: async () => ({ status, body }),
    runtimeReady: async () => true,
    denyDeps: () => [],
    ...host,
  });

it.each([
  [400, '{"code":"SECRETS","detail":"in English"}', 'SECRETS'],
  [400, '{"code":"toString"}', 'REFUSED'],
  [500, 'no JSON', 'REFUSED'],
  [200, '{}', 'UNAVAILABLE'],
])('reads the runtime’s %s %s as %s, and never as "no folder"', async (status, body, code) => {
  const { connect, read } = foldersAnswering(status, body);
  expect(await connect(PROJECT)).toEqual({ ok: false, code });
  await expect(read(PROJECT)).rejects.toThrow('connected folder');
});

it('grants no folder that it could not judge', async () => {
  function denyDeps(): never {
    throw new Error('no home');
  }
  expect(await foldersAnswering(200, '{"path":"/a"}', { denyDeps }).connect(PROJECT)).toEqual({
    ok: false,
    code: 'UNCHECKABLE',
  });
});

it('walks within its bounds, shallow files first, and through no link', async () => {
  const deep = 'd/'.repeat(8);
  const folder = folderWith('top', 'Build/kept', 'a/vendor/skipped', `${deep}last`, `${deep}d/beyond`);
  symlinkSync(folderWith('outside'), join(folder, 'link'));
  expect(await walkFolder(folder)).toEqual(['top', 'Build/kept', `${deep}last`]);
  expect(await walkFolder(join(folder, 'link'))).toEqual([]);

  const many = await walkFolder(
    folderWith('a/deeper', ...Array.from({ length: 4_001 }, (_, index) => `f${index}`)),
  );
  expect([many.length, many.includes('a/deeper')]).toEqual([4_000, false]);
});

it('ranks by the name before the path, and walks again only after ten seconds', async () => {
  const paths = ['button-notes/readme.md', 'other.md', 'src/mybutton.md', 'src/button.md'];
  expect(rankFolderFiles(paths, 'Button')).toEqual([paths[3], paths[2], paths[0]]);

  vi.useFakeTimers({ toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const folder = folderWith('a');
  await listFolderFiles(folder, '');
  writeFileSync(join(folder, 'b'), '');
  expect(await listFolderFiles(folder, 'b')).toEqual([]);
  vi.advanceTimersByTime(10_000);
  expect(await listFolderFiles(folder, 'b')).toEqual(['b']);
});
