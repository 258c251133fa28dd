import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useModal } from '@orvelle/app-core/modals/modal-context.ts';
import { runMutation } from '@orvelle/ui/lib/run-mutation.ts';
import { RevokeSessionsModal as SharedModal } from '@orvelle/ui/screens/security/revoke-sessions-modal.tsx';
import { revokeOtherSessions } from '../../lib/account-security.ts';

export function RevokeSessionsModal() {
  const { isOpen, data, close } = useModal('revoke-sessions');
  const t = useTranslations();

  async function revoke() {
    const outcome = await runMutation(
      async () => ((await revokeOtherSessions()).error ? { outcome: 'failed' } : { outcome: 'ok' }),
      {
        success: t('account.security.sessions_all_revoked'),
        failed: t('account.security.error_session_revoke'),
      },
    );
    if (outcome === 'ok') data?.onRevokedAction?.();
    return outcome === 'ok';
  }

  return (
    <SharedModal
      isOpen={isOpen}
      onClose={close}
      onRevoke={revoke}
      labels={{
        title: t('account.security.sessions_revoke_all_title'),
        description: t('account.security.sessions_revoke_all_description'),
        confirm: t('account.security.sessions_revoke_all_button'),
        cancel: t('common.cancel'),
        busy: t('common.loading'),
      }}
    />
  );
}
