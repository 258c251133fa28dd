import { mayBeMade, settleWrite } from '@orvelle/app-core/api/settle-write.ts';
import { useModal } from '@orvelle/app-core/modals/modal-context.ts';
import { isActivityKey, isInvitationsKey } from '@orvelle/app-core/query/query-keys.ts';
import { readAgain } from '@orvelle/app-core/query/read-again.ts';
import { readPendingInvitations } from '@orvelle/app-core/workspace/workspace-people.ts';
import {
  type Invitee,
  InviteMemberModal as SharedModal,
} from '@orvelle/ui/screens/organization/invite-member-modal.tsx';
import { type Query, useQueryClient } from '@tanstack/react-query';
import { desktopAnalytics } from '../../lib/analytics/desktop-analytics.ts';
import { authClient } from '../../lib/auth-client.ts';

const invite = (organizationId: string, { email, role }: Invitee) =>
  settleWrite(
    () => authClient.organization.inviteMember({ email, role, organizationId }),
    async () => {
      const pending = await readPendingInvitations(authClient.organization, organizationId);
      return pending.some((each) => each.email === email.toLowerCase() && (each.role ?? role) === role);
    },
  );

export function InviteMemberModal() {
  const { isOpen, data, close } = useModal('invite-member');
  const queryClient = useQueryClient();
  return (
    <SharedModal
      isOpen={isOpen}
      onClose={close}
      onInvite={async (invitee) => {
        if (!data) return { outcome: 'failed' };
        const result = await invite(data.organizationId, invitee);
        const isStale = ({ queryKey }: Query) => isInvitationsKey(queryKey) || isActivityKey(queryKey);
        if (mayBeMade(result.outcome)) void readAgain(queryClient, { predicate: isStale });
        return result;
      }}
      onInvited={(role) => desktopAnalytics.track('member_invited', { role })}
    />
  );
}
