import type { AuthAnswer } from '@orvelle/app-core/seams/auth-seam.ts';
import { switchWorkspaceHere } from '@orvelle/app-core/workspace/workspace-guard.ts';
import { authClient, rereadActiveOrganization, rereadOrganizations } from '../auth-client.ts';
import { personalWorkspace } from './personal-workspace.ts';

const { organization } = authClient;
const removed = new Set<string>();

/** Whether this window deleted or left it. */
export const isRemovedHere = (organizationId: string) => removed.has(organizationId);

/** The next person in this window may be in the same workspaces. */
export const forgetRemovals = () => removed.clear();

/** Deletes or leaves a workspace. Answers the service's refusal, or null once it is gone. */
export async function removeWorkspace(organizationId: string, leaving: boolean) {
  let refusal: AuthAnswer['error'];
  removed.add(organizationId);
  await switchWorkspaceHere(async () => {
    const write: Promise<AuthAnswer> = leaving
      ? organization.leave({ organizationId })
      : organization.delete({ organizationId });
    const { error }: AuthAnswer = await write.catch(() => ({ error: {} }));
    refusal = error && !(await isGone(organizationId)) ? error : null;
    if (!refusal) await returnToPersonalWorkspace();
    return !refusal;
  });
  if (refusal) removed.delete(organizationId);
  return refusal ?? null;
}

/** This answer may be lost, or an earlier one. Nobody must be told that their books are still there when they are not. */
async function isGone(organizationId: string) {
  const { data } = await organization.list().catch(() => ({ data: null }));
  if (!data || data.some(({ id }) => id === organizationId)) return false;
  rereadOrganizations();
  return true;
}

/** Never another workspace: the active one decides who pays. */
async function returnToPersonalWorkspace() {
  try {
    const organizationId = await personalWorkspace((await organization.list()).data ?? []);
    if (organizationId !== null) await organization.setActive({ organizationId });
  } catch {
    // The workspace is gone all the same, and the service reads a session without one as the Personal books.
  }
  // The library reads it again only after a success, and the guard waits for that read.
  rereadActiveOrganization();
}
