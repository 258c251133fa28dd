import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { AuthAnswer } from '@orvelle/app-core/seams/auth-seam.ts';
import { useAuthSeam } from '@orvelle/app-core/seams/seams.tsx';
import type {
  AssignableRole,
  InvitationRecord,
  MemberRecord,
  OrgResource,
} from '@orvelle/app-core/workspace/workspace-people.ts';
import type { MutationResult } from '../../lib/run-mutation.ts';

interface Lists {
  members: OrgResource<MemberRecord>;
  invitations: OrgResource<InvitationRecord>;
}

export function useOrganizationWrites(organizationId: string, { members, invitations }: Lists) {
  const t = useTranslations('screens.organization');
  const { organization: client, useActiveOrganization, useListOrganizations } = useAuthSeam().organization;
  const reads = [useActiveOrganization(), useListOrganizations()];

  const memberMutationMessage = ({ code, message }: NonNullable<AuthAnswer['error']>) =>
    code === 'FUNDING_MOVE_NEEDS_PAYER' ? t('errors.funding_move_needs_payer') : message;

  /** Answers once the list shows the change. When no answer comes, the list tells whether it was made. */
  async function change<Row>(
    list: OrgResource<Row>,
    write: Promise<AuthAnswer>,
    isMade: (rows: Row[]) => boolean | Promise<boolean>,
  ): Promise<MutationResult> {
    const answer = await write.catch(() => null);
    if (answer === null) {
      const rows = await list.recheck();
      return { outcome: rows && (await isMade(rows)) ? 'ok' : 'failed' };
    }
    if (answer.error) return { outcome: 'failed', message: memberMutationMessage(answer.error) };
    await list.refetch();
    return { outcome: 'ok' };
  }

  return {
    async saveDetails(data: { name: string; logo: string }): Promise<MutationResult> {
      const answer = await client.update({ data, organizationId }).catch(() => null);
      if (answer)
        return answer.error ? { outcome: 'failed', message: answer.error.message } : { outcome: 'ok' };
      const stored = (await client.list()).data?.find(({ id }) => id === organizationId);
      if (stored?.name !== data.name || (stored.logo ?? '') !== data.logo) return { outcome: 'failed' };
      for (const read of reads) void read.refetch();
      return { outcome: 'ok' };
    },
    changeMemberRole: ({ memberId, role }: { memberId: string; role: AssignableRole }) =>
      change(members, client.updateMemberRole({ memberId, role, organizationId }), (rows) =>
        rows.some((row) => row.id === memberId && row.role === role),
      ),
    removeMember: (memberId: string) =>
      change(members, client.removeMember({ memberIdOrEmail: memberId, organizationId }), (rows) =>
        rows.every(({ id }) => id !== memberId),
      ),
    async cancelInvitation(invitationId: string) {
      const write = client.cancelInvitation({ invitationId });
      const result = await change(invitations, write, async (rows) => {
        if (rows.some(({ id }) => id === invitationId)) return false;
        // It also leaves the list by being accepted.
        const email = invitations.rows?.find(({ id }) => id === invitationId)?.email;
        return (await members.recheck())?.every(({ user }) => user.email !== email) ?? false;
      });
      // It may have come too late: then the owner must see who has joined.
      if (result.outcome !== 'ok' && result.message)
        await Promise.all([members.recheck(), invitations.recheck()]);
      return result;
    },
  };
}
