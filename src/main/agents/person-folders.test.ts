import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathNameOf } from '@orvelle/agent-core/runtime-paths.ts';
import { expect, it, onTestFinished } from 'vitest';
import { personFolders } from './person-folders.ts';

const [NORA, MAJA] = ['nora', 'maja'].map(pathNameOf) as [string, string];
const SHARED_WORK = 'work/local/agent';
const [NORAS_CHATS, MAJAS_CHATS] = [`chats/${NORA}`, `chats/${MAJA}`];

const FIRST = { workOwner: undefined, cliOwner: undefined };
const OWN = { workOwner: MAJA, cliOwner: MAJA };

function deviceWith(...found: string[]) {
  const dataRoot = mkdtempSync(join(tmpdir(), 'people-'));
  onTestFinished(() => rmSync(dataRoot, { recursive: true }));
  const add = (folder: string) => mkdirSync(join(dataRoot, folder), { recursive: true });
  found.forEach(add);
  return { add, foldersOf: (userId: string) => personFolders(dataRoot, userId) };
}

it.each([
  ['her own chats', [MAJAS_CHATS], FIRST],
  ['the chats of somebody else', [NORAS_CHATS], OWN],
  ['the chats of two people', [NORAS_CHATS, MAJAS_CHATS], OWN],
  ['no chats', [], { workOwner: MAJA, cliOwner: undefined }],
])('gives Maja the folder that all used to share only beside %s', (_, chats, expected) => {
  const { add, foldersOf } = deviceWith(SHARED_WORK, ...chats);
  expect(foldersOf('maja')).toEqual(expected);
  add(MAJAS_CHATS);
  expect(foldersOf('maja')).toEqual(expected);
});

it('gives the first folders to the first who uses an agent, and everybody after them their own', () => {
  const { add, foldersOf } = deviceWith();
  expect(foldersOf('nora')).toEqual(FIRST);
  expect(foldersOf('maja')).toEqual(FIRST);
  add('terminals');
  expect(foldersOf('nora')).toEqual({ workOwner: NORA, cliOwner: NORA });
  expect(foldersOf('maja')).toEqual(FIRST);
});
