import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { ProjectWriteResult } from '@orvelle/app-core/projects/project-requests.ts';
import { ConfirmByNameModal } from '../../components/app/confirm-by-name-modal.tsx';
import { inWords } from './project-result.ts';

interface DeleteProjectModalProps {
  isOpen: boolean;
  onClose(): void;
  projectName: string | null;
  onDelete(): Promise<ProjectWriteResult>;
}

export function DeleteProjectModal({ isOpen, onClose, projectName, onDelete }: DeleteProjectModalProps) {
  const t = useTranslations();
  const name = projectName ?? '';
  return (
    <ConfirmByNameModal
      isOpen={isOpen}
      onClose={onClose}
      targetName={name || null}
      confirmFieldId="delete-project-confirm"
      onConfirm={async () => inWords(await onDelete(), t)}
      labels={{
        title: t('projects.delete.title'),
        description: t('projects.delete.description', { name }),
        confirmLabel: t('projects.delete.confirm_label', { name }),
        confirmPlaceholder: name,
        cancel: t('common.cancel'),
        confirm: t('projects.delete.submit'),
        busy: t('projects.delete.submit'),
        nameMismatch: t('projects.delete.name_mismatch'),
        success: t('projects.delete.success'),
        failed: t('projects.delete.failed'),
      }}
    />
  );
}
