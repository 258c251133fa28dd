import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, dirname, join, relative } from 'node:path';
import { afterAll, expect, it } from 'vitest';
import { findOnPath } from './find-program.ts';

const root = mkdtempSync(join(tmpdir(), 'programs-'));
afterAll(() => rmSync(root, { recursive: true }));

function put(name: string, content = '', mode = 0o755) {
  const path = join(root, name);
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, content, { mode });
  return path;
}

it('passes over relative entries, folders and files that can’t be run', () => {
  const files = ['relative/tool', 'folder/tool/inner'].map((name) => put(name));
  const folders = [
    relative('.', dirname(files[0]!)),
    join(root, 'folder'),
    dirname(put('plain/tool', '', 0o644)),
  ];
  const path = put('good/tool');
  expect(findOnPath('tool', [...folders, dirname(path)].join(delimiter), 'linux')?.path).toBe(path);
});

it('starts on Windows what npm’s batch file would start', () => {
  const node = put('nodejs/node.exe');
  const program = put('npm/node_modules/one/bin/one.exe');
  const script = put('npm/node_modules/two/bin/two.js');
  put('npm/one.cmd', '@ECHO off\r\n"%dp0%\\node_modules\\one\\bin\\one.exe"   %*\r\n');
  put(
    'npm/two.cmd',
    'IF EXIST "%dp0%\\node.exe" (\r\n)\r\n"%_prog%"  "%dp0%\\node_modules\\two\\bin\\two.js" %*\r\n',
  );
  const path = [join(root, 'npm'), dirname(node)].join(delimiter);
  expect(['one', 'two'].map((name) => findOnPath(name, path, 'win32'))).toEqual([
    { path: program, leadingArgs: [] },
    { path: node, leadingArgs: [script] },
  ]);
});
