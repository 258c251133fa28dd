import { useModal } from '@orvelle/app-core/modals/modal-context.ts';
import { readPendingInvitations } from '@orvelle/app-core/workspace/workspace-people.ts';
import type { MutationResult } from '@orvelle/ui/lib/run-mutation.ts';
import {
  type Invitee,
  InviteMemberModal as SharedModal,
} from '@orvelle/ui/screens/organization/invite-member-modal.tsx';
import { desktopAnalytics } from '../../lib/analytics/desktop-analytics.ts';
import { authClient } from '../../lib/auth-client.ts';

async function invite(organizationId: string, { email, role }: Invitee): Promise<MutationResult> {
  const { organization } = authClient;
  const answer = await organization.inviteMember({ email, role, organizationId }).catch(() => null);
  if (answer) return answer.error ? { outcome: 'failed', message: answer.error.message } : { outcome: 'ok' };
  // The answer was lost, and the mail may be on its way.
  const pending = await readPendingInvitations(organization, organizationId);
  const isSent = pending.some((each) => each.email === email.toLowerCase() && each.role === role);
  return { outcome: isSent ? 'ok' : 'failed' };
}

export function InviteMemberModal() {
  const { isOpen, data, close } = useModal('invite-member');
  return (
    <SharedModal
      isOpen={isOpen}
      onClose={close}
      onInvite={async (invitee) => (data ? invite(data.organizationId, invitee) : { outcome: 'failed' })}
      onInvited={(role) => {
        desktopAnalytics.track('member_invited', { role });
        data?.onInvitedAction?.();
      }}
    />
  );
}
