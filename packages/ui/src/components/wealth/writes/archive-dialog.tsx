import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { ConfirmDialog, type ConfirmDialogProps } from '../../ui/confirm-dialog.tsx';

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
