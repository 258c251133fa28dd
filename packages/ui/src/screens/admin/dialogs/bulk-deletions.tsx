import type { BulkDeleteCounts } from '@orvelle/app-core/api/admin-routes.ts';
import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { useApiClient } from '@orvelle/app-core/api/use-api-client.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { toast } from 'sonner';
import { ConfirmByNameModal } from '../../../components/app/confirm-by-name-modal.tsx';
import type { MutationResult } from '../../../lib/run-mutation.ts';
import { type AdminDialogProps, FAILED } from './admin-dialog.ts';

interface BulkDialogProps extends AdminDialogProps {
  onDeleted?(): void;
}

interface BulkDeletionProps extends BulkDialogProps {
  texts: 'bulk_delete_users' | 'bulk_delete_orgs';
  count: number;
  send(): Promise<BulkDeleteCounts>;
}

/** The phrase holds the count, so the operator has seen how many will go. What is reported is the service's count. */
function BulkDeletion({ texts, count, send, onDeleted, ...dialog }: BulkDeletionProps) {
  const t = useTranslations('screens.admin');
  const textOf = useTranslations();
  const phrase = `delete ${count}`;
  // Belongs to this render's `confirm` and `labels`, and so to one submission.
  let deletedCount = 0;

  async function confirm(): Promise<MutationResult> {
    const { deleted, failed, unmatched = 0 } = await send();
    if (!(deleted > 0)) return FAILED;
    if (failed > 0) toast.warning(t('toasts.bulk_delete_partial', { deleted, failed }));
    else if (unmatched > 0) toast.warning(t('toasts.bulk_delete_unmatched', { deleted, unmatched }));
    deletedCount = deleted;
    return { outcome: 'ok' };
  }

  return (
    <ConfirmByNameModal
      {...dialog}
      targetName={count > 0 ? phrase : null}
      onConfirm={confirm}
      onConfirmed={onDeleted}
      labels={{
        title: t(`${texts}.title`, { count }),
        description: t(`${texts}.description`),
        confirmLabel: t(`${texts}.confirm_label`, { count }),
        confirmPlaceholder: phrase,
        confirmHint: t(`${texts}.confirm_hint`, { count }),
        cancel: textOf('common.cancel'),
        confirm: t(`${texts}.delete_button`),
        busy: t(`${texts}.deleting`),
        nameMismatch: texts === 'bulk_delete_orgs' ? t('toasts.name_mismatch') : undefined,
        success: () => t('toasts.bulk_delete_success', { count: deletedCount }),
        failed: t('toasts.bulk_delete_failed'),
      }}
    />
  );
}

export function AdminBulkDeleteUsersModal({ userIds, ...dialog }: BulkDialogProps & { userIds: string[] }) {
  const { users } = useApiClient().admin;
  const send = () => readAnswer(users['bulk-delete'].$post({ json: { userIds } }));
  return <BulkDeletion {...dialog} texts="bulk_delete_users" count={userIds.length} send={send} />;
}

export function AdminBulkDeleteOrgsModal({
  organizationIds,
  ...dialog
}: BulkDialogProps & { organizationIds: string[] }) {
  const { organizations } = useApiClient().admin;
  const send = () => readAnswer(organizations['bulk-delete'].$post({ json: { organizationIds } }));
  return <BulkDeletion {...dialog} texts="bulk_delete_orgs" count={organizationIds.length} send={send} />;
}
