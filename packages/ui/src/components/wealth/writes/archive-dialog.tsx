import { ConfirmDialog, type ConfirmDialogProps } from '../../ui/confirm-dialog.tsx';
import { useTranslations } from '../i18n.ts';

interface ArchiveDialogProps
  extends Pick<ConfirmDialogProps, 'open' | 'onOpenChange' | 'busy' | 'onConfirm'> {
  name: string;
}

export function ArchiveDialog({ name, ...props }: ArchiveDialogProps) {
  const t = useTranslations();
  return (
    <ConfirmDialog
      title={t('wealth.holdings.archive_title', { name })}
      description={t('wealth.holdings.archive_body')}
      confirmLabel={t('wealth.holdings.menu.archive')}
      cancelLabel={t('common.cancel')}
      destructive
      {...props}
    />
  );
}
