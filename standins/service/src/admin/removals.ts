import { personalSlug } from '@orvelle/utils/helpers/slugs.ts';
import type { AuditAct, AuditLog } from '../audit/audit-log.ts';
import { membershipsOf } from '../auth/memberships.ts';
import type { Credits } from '../billing/credits.ts';
import type { Deps } from '../request-context.ts';

export type RemovalDeps = Deps & { audit: AuditLog; credits: Credits };

/** Why an account can't be removed, as a code and a sentence. */
export const REFUSED_REMOVALS = {
  own: ['YOU_CANNOT_REMOVE_YOURSELF', 'You cannot remove yourself'],
  owner: [
    'OWNS_SHARED_WORKSPACE',
    'This account owns a workspace that other people are in. Delete that workspace first.',
  ],
} as const;

/**
 * The audit entry of what an operator did to an account. It belongs to no workspace, so no workspace shows
 * it among its activity.
 */
export const operatorAuditAct = (
  action: string,
  actorId: string,
  userId: string,
  metadata?: AuditAct['metadata'],
): AuditAct => ({
  action,
  actorId,
  actorType: 'admin',
  entityType: 'user',
  entityId: userId,
  orgId: null,
  metadata,
});

/** Deletes a workspace. Its members, its books and all else that refers to it are deleted with its row. */
function dropWorkspace(
  { database, audit }: RemovalDeps,
  id: string,
  actorId: string,
  metadata?: AuditAct['metadata'],
) {
  database.sqlite.prepare('DELETE FROM organization WHERE id = ?').run(id);
  audit.record({
    ...operatorAuditAct('organization.deleted', actorId, id, metadata),
    entityType: 'organization',
    orgId: id,
  });
}

/** Deletes a workspace, but never a Personal one: without it, its owner would be shut out of every route. */
export function removeWorkspace(deps: RemovalDeps, id: string, actorId: string) {
  const { sqlite, transaction } = deps.database;
  const workspace = sqlite.prepare('SELECT slug, name FROM organization WHERE id = ?').get(id);
  if (!workspace) return 'unknown';
  const members = sqlite.prepare('SELECT userId FROM member WHERE organizationId = ?').all(id);
  if (members.some(({ userId }) => personalSlug(String(userId)) === workspace.slug)) return 'personal';
  transaction(() => dropWorkspace(deps, id, actorId, { name: workspace.name }));
  deps.live.end(id);
  return 'deleted';
}

/**
 * Deletes an account, with its Personal workspace and any in which it was alone, all at once or not at all.
 * It is refused if the account owns a workspace with other people in it: nobody would be left to run or pay
 * for that, and nobody is made to pay unasked.
 */
export function removeAccount(deps: RemovalDeps, userId: string, actorId: string) {
  const { database, audit, credits, live } = deps;
  const { sqlite } = database;
  if (userId === actorId) return 'own';
  const account = sqlite.prepare('SELECT email FROM user WHERE id = ?').get(userId);
  if (!account) return 'unknown';

  const somebodyElse = sqlite.prepare('SELECT 1 FROM member WHERE organizationId = ? AND userId != ?');
  const { workspaces = [], shared = [] } = Object.groupBy(
    membershipsOf(database, userId),
    ({ id, isPersonal }) => (isPersonal || !somebodyElse.get(id, userId) ? 'workspaces' : 'shared'),
  );
  if (shared.some(({ role }) => role === 'owner')) return 'owner';
  database.transaction(() => {
    // The log is kept for good, so it gets no name and no address. A workspace is often named after its
    // owner.
    for (const { id } of workspaces) dropWorkspace(deps, id, actorId);
    audit.forget({ id: userId, email: String(account.email) });
    credits.close(userId);
    sqlite.prepare('DELETE FROM user WHERE id = ?').run(userId);
    audit.record(operatorAuditAct('user.deleted', actorId, userId));
  });
  for (const { id } of workspaces) live.end(id);
  return 'deleted';
}
