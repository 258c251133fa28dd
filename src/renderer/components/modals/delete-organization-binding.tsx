import type { MutationResult } from '@orvelle/app-core/api/settle-write.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useModal } from '@orvelle/app-core/modals/modal-context.ts';
import type { MessageKey } from '@orvelle/i18n/lib/message-key.ts';
import { DeleteOrganizationModal as SharedModal } from '@orvelle/ui/screens/organization/delete-organization-modal.tsx';
import { removeWorkspace } from '../../lib/workspace/remove-workspace.ts';

const REFUSALS = new Map<string | undefined, MessageKey>([
  ['LAST_OWNED_ORGANIZATION', 'organization.last_owned_org'],
  ['BANK_SESSIONS_LIVE', 'wealth.workspaces.bank_sessions_live'],
  ['PERSONAL_ORGANIZATION', 'wealth.workspaces.personal_refused'],
]);

export function DeleteOrganizationModal() {
  const { isOpen, data, close } = useModal('delete-organization');
  const t = useTranslations();

  async function remove(): Promise<MutationResult> {
    if (!data) return { outcome: 'failed' };
    return removeWorkspace(data.organizationId, data.mode === 'leave', (code) => {
      const key = REFUSALS.get(code);
      return key && t(key);
    });
  }

  return (
    <SharedModal
      isOpen={isOpen}
      onClose={close}
      mode={data?.mode}
      organizationName={data?.organizationName ?? null}
      onConfirm={remove}
    />
  );
}
