import { settleWrite } from '@orvelle/app-core/api/settle-write.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useModal } from '@orvelle/app-core/modals/modal-context.ts';
import { queryKeys } from '@orvelle/app-core/query/query-keys.ts';
import { readAgain } from '@orvelle/app-core/query/read-again.ts';
import { remainingSessions } from '@orvelle/app-core/security/device-sessions.ts';
import { RevokeSessionsModal as SharedModal } from '@orvelle/ui/screens/security/revoke-sessions-modal.tsx';
import { useQueryClient } from '@tanstack/react-query';
import { revokeOtherSessions } from '../../lib/account-security.ts';
import { authClient } from '../../lib/auth-client.ts';

export function RevokeSessionsModal() {
  const { isOpen, data, close } = useModal('revoke-sessions');
  const t = useTranslations();
  const queryClient = useQueryClient();

  async function revoke() {
    const areOthersGone = async () => (await remainingSessions(authClient)).length <= 1;
    const result = await settleWrite(revokeOtherSessions, areOthersGone);
    if (result.outcome === 'in-doubt')
      void readAgain(queryClient, { queryKey: queryKeys.account.sessions(queryKeys.scope()) });
    return result;
  }

  return (
    <SharedModal
      isOpen={isOpen}
      onClose={close}
      onRevoke={revoke}
      onRevoked={data?.onRevokedAction}
      labels={{
        title: t('account.security.sessions_revoke_all_title'),
        description: t('account.security.sessions_revoke_all_description'),
        confirm: t('account.security.sessions_revoke_all_button'),
        cancel: t('common.cancel'),
        busy: t('common.loading'),
        success: t('account.security.sessions_all_revoked'),
        failed: t('account.security.error_session_revoke'),
      }}
    />
  );
}
