import type { MemberEvent } from '../workspaces/members.ts';
import type { AuditAct } from './audit-log.ts';

/** Until it is accepted, an invitation is about its workspace. Its id stays out: that is the mail's token. */
export const memberAct = ({ action, actorId, workspaceId, userId, email, role }: MemberEvent): AuditAct => ({
  action,
  actorId,
  entityType: userId ? 'user' : 'organization',
  entityId: userId ?? workspaceId,
  orgId: workspaceId,
  metadata: { email, role },
});
