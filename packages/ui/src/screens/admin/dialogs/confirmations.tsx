import { useApiClient } from '@orvelle/app-core/api/use-api-client.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useAuthAdmin } from '@orvelle/app-core/seams/seams.tsx';
import {
  type ConfirmByNameLabels,
  ConfirmByNameModal,
} from '../../../components/app/confirm-by-name-modal.tsx';
import type { MutationResult } from '../../../lib/run-mutation.ts';
import {
  type AccountDialogProps,
  type AdminDialogProps,
  FAILED,
  isGone,
  operationOutcome,
  routeOutcome,
  unlessDone,
  useAccountCheck,
} from './admin-dialog.ts';

interface ConfirmationProps extends AdminDialogProps {
  id: string | null;
  /** What has to be typed. Left out, one click confirms. */
  typed?: string | null;
  send(id: string): Promise<MutationResult>;
  onConfirmed?(): void;
  labels: Omit<ConfirmByNameLabels, 'cancel'>;
}

function Confirmation({ id, typed, send, labels, ...dialog }: ConfirmationProps) {
  const t = useTranslations();
  return (
    <ConfirmByNameModal
      {...dialog}
      requireTyping={typed !== undefined}
      targetName={typed === undefined || id === null ? id : typed}
      onConfirm={async () => (id === null ? FAILED : send(id))}
      labels={{ ...labels, cancel: t('common.cancel') }}
    />
  );
}

interface NamedAccountProps extends AccountDialogProps {
  name: string;
}

export function AdminUnbanUserModal({
  userId,
  name,
  onUnbanned,
  ...dialog
}: NamedAccountProps & { onUnbanned?(): void }) {
  const t = useTranslations('screens.admin');
  const admin = useAuthAdmin();
  const check = useAccountCheck();
  return (
    <Confirmation
      {...dialog}
      id={userId}
      send={(userId) =>
        unlessDone(operationOutcome(admin.unbanUser({ userId })), () =>
          check(userId, ({ banned }) => banned === false),
        )
      }
      onConfirmed={onUnbanned}
      labels={{
        title: t('unban_user.title'),
        description: `${t('unban_user.description')} ${t('unban_user.confirm', { name })}`,
        confirm: t('unban_user.unban_button'),
        busy: t('unban_user.unbanning'),
        success: t('toasts.unban_success'),
        failed: t('toasts.unban_failed'),
      }}
    />
  );
}

export function AdminRevokeUserSessionsModal({
  userId,
  name,
  onRevoked,
  ...dialog
}: NamedAccountProps & { onRevoked?(): void }) {
  const t = useTranslations('screens.admin');
  const admin = useAuthAdmin();
  return (
    <Confirmation
      {...dialog}
      id={userId}
      send={(userId) => operationOutcome(admin.revokeUserSessions({ userId }))}
      onConfirmed={onRevoked}
      labels={{
        title: t('revoke_sessions.title'),
        description: `${t('revoke_sessions.description')} ${t('revoke_sessions.confirm', { name })}`,
        confirm: t('revoke_sessions.revoke_button'),
        busy: t('revoke_sessions.revoking'),
        success: t('toasts.revoke_sessions_success'),
        failed: t('toasts.revoke_sessions_failed'),
      }}
    />
  );
}

interface DeleteUserProps extends AccountDialogProps {
  email: string | null;
  onDeleted?(): void;
}

/** The address is typed, not the name: two people can share a name. */
export function AdminDeleteUserModal({ userId, email, onDeleted, ...dialog }: DeleteUserProps) {
  const t = useTranslations('screens.admin');
  const admin = useAuthAdmin();
  const { users } = useApiClient().admin;
  return (
    <Confirmation
      {...dialog}
      id={userId}
      typed={email}
      send={(userId) =>
        unlessDone(operationOutcome(admin.removeUser({ userId })), () =>
          isGone(users[':id'].$get({ param: { id: userId } })),
        )
      }
      onConfirmed={onDeleted}
      labels={{
        title: t('delete_user.title'),
        description: t('delete_user.description'),
        confirmLabel: t('delete_user.confirm_label'),
        confirmPlaceholder: t('delete_user.confirm_placeholder'),
        confirmHint: t('delete_user.confirm_hint', { email: email ?? '' }),
        confirm: t('delete_user.delete_button'),
        busy: t('delete_user.deleting'),
        nameMismatch: t('toasts.email_mismatch'),
        success: t('toasts.delete_success'),
        failed: t('toasts.delete_failed'),
      }}
    />
  );
}

interface DeleteOrgProps extends AdminDialogProps {
  organizationId: string | null;
  organizationName: string | null;
  onDeleted?(): void;
}

export function AdminDeleteOrgModal({
  organizationId,
  organizationName,
  onDeleted,
  ...dialog
}: DeleteOrgProps) {
  const t = useTranslations('screens.admin');
  const { organizations } = useApiClient().admin;
  const name = organizationName ?? '';
  return (
    <Confirmation
      {...dialog}
      id={organizationId}
      typed={organizationName}
      send={(id) =>
        unlessDone(routeOutcome(organizations[':id'].$delete({ param: { id } })), () =>
          isGone(organizations[':id'].$get({ param: { id } })),
        )
      }
      onConfirmed={onDeleted}
      labels={{
        title: t('delete_org.title'),
        description: `${t('delete_org.description')} ${t('delete_org.warning')}`,
        confirmLabel: t('delete_org.confirm_label', { name }),
        confirmPlaceholder: name,
        confirm: t('delete_org.delete_button'),
        busy: t('delete_org.deleting'),
        nameMismatch: t('toasts.name_mismatch'),
        success: t('toasts.org_deleted'),
        failed: t('toasts.org_delete_failed'),
      }}
    />
  );
}

interface RevokeApiKeyProps extends AdminDialogProps {
  keyId: string | null;
  /** Names the key and its holder. */
  detail: string;
  onRevoked?(): void;
}

export function AdminRevokeApiKeyModal({ keyId, detail, onRevoked, ...dialog }: RevokeApiKeyProps) {
  const t = useTranslations('screens.admin.api_keys');
  const { admin } = useApiClient();
  return (
    <Confirmation
      {...dialog}
      id={keyId}
      send={(id) => routeOutcome(admin['api-keys'][':id'].$delete({ param: { id } }))}
      onConfirmed={onRevoked}
      labels={{
        title: t('revoke_modal.title'),
        description: `${t('revoke_modal.description')} ${detail}`,
        confirm: t('revoke_modal.revoke_button'),
        busy: t('revoke_modal.revoking'),
        success: t('toasts.revoked'),
        failed: t('toasts.revoke_failed'),
      }}
    />
  );
}
