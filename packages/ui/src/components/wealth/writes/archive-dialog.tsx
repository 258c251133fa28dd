import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { ConfirmDialog, type ConfirmDialogProps } from '../../ui/confirm-dialog.tsx';

interface ArchiveDialogProps
  extends Pick<ConfirmDialogProps, 'open' | 'onOpenChange' | 'busy' | 'onConfirm'> {
  name: string;
  holdsOthers: boolean;
}

export function ArchiveDialog({ name, holdsOthers, ...props }: ArchiveDialogProps) {
  const t = useTranslations();
  const inside = holdsOthers ? ` ${t('wealth.holdings.archive_inside')}` : '';
  return (
    <ConfirmDialog
      title={t('wealth.holdings.archive_title', { name })}
      description={t('wealth.holdings.archive_body') + inside}
      confirmLabel={t('wealth.holdings.menu.archive')}
      cancelLabel={t('common.cancel')}
      destructive
      {...props}
    />
  );
}
