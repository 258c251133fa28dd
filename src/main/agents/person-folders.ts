// What each person who signs in on this device has to themselves.
import { existsSync, globSync } from 'node:fs';
import { chatsRoot, pathNameOf, terminalsRoot, workRoot } from '@orvelle/agent-core/runtime-paths.ts';
import { openRuntimeState } from '@orvelle/agent-core/runtime-state.ts';
import type { StagedAppConfig } from '@orvelle/runner-protocol/local-api.ts';

export type PersonFolders = Pick<StagedAppConfig, 'workOwner' | 'cliOwner'>;

const NOBODY = 'nobody';

/**
 * The first person who uses an agent has the first work folder, and shares the sign-ins and histories that the
 * CLIs keep for this computer's account. Everybody else has folders of their own for both.
 */
export function personFolders(dataRoot: string, userId: string): PersonFolders {
  const person = pathNameOf(userId);
  const { firstOwners } = openRuntimeState(dataRoot);
  const isUsed = [workRoot, terminalsRoot].some((root) => existsSync(root(dataRoot)));
  if (!isUsed || !firstOwners.get('clis')) {
    const { work, clis } = firstOwnersOf(dataRoot, person, isUsed);
    firstOwners.set('work', work);
    firstOwners.set('clis', clis);
  }
  const unlessFirst = (what: string) => (firstOwners.get(what) === person ? undefined : person);
  return { workOwner: unlessFirst('work'), cliOwner: unlessFirst('clis') };
}

/**
 * Older versions let everybody work in one folder. It goes to the person whose chats are stored beside it. If
 * there are chats of several people, or of nobody, then it may hold what somebody else has asked.
 */
function firstOwnersOf(dataRoot: string, person: string, isUsed: boolean) {
  const [chatting, ...others] = globSync('*', { cwd: chatsRoot(dataRoot) });
  if (others.length > 0) return { work: NOBODY, clis: NOBODY };
  return { work: chatting ?? (isUsed ? NOBODY : person), clis: chatting ?? person };
}
