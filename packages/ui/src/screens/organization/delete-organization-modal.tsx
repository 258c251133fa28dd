import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import {
  ConfirmByNameModal,
  type ConfirmByNameModalProps,
} from '../../components/app/confirm-by-name-modal.tsx';

interface DeleteOrganizationModalProps
  extends Pick<ConfirmByNameModalProps, 'isOpen' | 'onClose' | 'onConfirm' | 'onConfirmed'> {
  mode?: 'delete' | 'leave';
  organizationName: string | null;
}

export function DeleteOrganizationModal({
  mode = 'delete',
  organizationName,
  ...dialog
}: DeleteOrganizationModalProps) {
  const t = useTranslations();
  const name = organizationName ?? '';
  return (
    <ConfirmByNameModal
      {...dialog}
      targetName={name || null}
      requireTyping={mode === 'delete'}
      confirmFieldId="delete-org-confirm"
      labels={{
        title: t(`organization.${mode}_title`),
        description: t(`organization.${mode}_description`, { name }),
        confirmLabel: t('organization.delete_confirm_label', { name }),
        confirmPlaceholder: name,
        cancel: t('common.cancel'),
        confirm: t(`organization.${mode}_button`),
        busy: t(`organization.${mode}_button`),
        nameMismatch: t('organization.errors.name_mismatch'),
        success: t(`organization.${mode}_success`),
        failed: t(`organization.errors.${mode}_failed`),
      }}
    />
  );
}
