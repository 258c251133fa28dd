import type { MutationResult } from '@orvelle/app-core/api/settle-write.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import {
  ASSIGNABLE_MEMBER_ROLES,
  type AssignableRole,
} from '@orvelle/app-core/workspace/workspace-people.ts';
import { FormDialog } from '../../components/ui/form-dialog.tsx';
import { SelectField } from '../../components/ui/select-field.tsx';
import { TextField } from '../../components/ui/text-field.tsx';
import { useDraft } from '../../hooks/use-draft.ts';
import { useOpeningWrite } from '../../hooks/use-write.ts';

export interface Invitee {
  email: string;
  role: AssignableRole;
}

interface InviteMemberModalProps {
  isOpen: boolean;
  onClose(): void;
  onInvite(invitee: Invitee): Promise<MutationResult>;
  onInvited?(role: AssignableRole): void;
}

export function InviteMemberModal({ isOpen, onClose, onInvite, onInvited }: InviteMemberModalProps) {
  const t = useTranslations();
  const [{ email, role }, edit] = useDraft<Invitee>(isOpen, () => ({ email: '', role: 'member' }));
  const surface = { open: isOpen, onOpenChange: onClose, inlineError: true };
  const { run, runMutation, isBusy, error } = useOpeningWrite(surface);

  async function invite() {
    if (email.trim() === '')
      return run(({ showError }) => showError(t('organization.errors.email_required')));
    const words = {
      success: t('organization.invite_success'),
      failed: t('organization.errors.invite_failed'),
    };
    if ((await runMutation(() => onInvite({ email: email.trim(), role }), words)) === 'ok') onInvited?.(role);
  }

  return (
    <FormDialog
      open={isOpen}
      onOpenChange={onClose}
      title={t('organization.invite_title')}
      description={t('organization.invite_description')}
      cancelLabel={t('common.cancel')}
      submitLabel={t(isBusy ? 'common.sending' : 'organization.invite_button')}
      canSubmit={email.trim() !== ''}
      isBusy={isBusy}
      isCancelDisabled={isBusy}
      onSubmit={invite}
    >
      <TextField
        id="invite-email"
        type="email"
        autoComplete="email"
        label={t('organization.invite_email_label')}
        placeholder={t('organization.invite_email_placeholder')}
        value={email}
        readOnly={isBusy}
        error={error}
        onChange={(email) => edit({ email })}
      />
      <SelectField
        id="invite-role"
        label={t('organization.invite_role_label')}
        hint={t(`organization.role_hint_${role}`)}
        options={ASSIGNABLE_MEMBER_ROLES.map((value) => ({ value, label: t(`wealth.roles.${value}`) }))}
        value={role}
        onChange={(role) => isBusy || edit({ role })}
      />
    </FormDialog>
  );
}
