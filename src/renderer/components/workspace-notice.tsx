import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useWorkspace } from '@orvelle/app-core/seams/seams.tsx';
import { Alert, AlertDescription } from '@orvelle/ui/components/ui/alert.tsx';
import { cx } from '@orvelle/ui/lib/cx.ts';
import { CloudOff, FolderPlus } from 'lucide-react';

const ICONS = { offline: CloudOff, no_project: FolderPlus };

/** Says why nothing can be sent, where an empty chat or task list would suggest that nothing is there. */
export function WorkspaceNotice({ className }: { className?: string }) {
  const t = useTranslations('projects');
  const { notice } = useWorkspace();
  if (notice === null) return null;
  const Icon = ICONS[notice];
  return (
    <Alert className={cx('text-muted-foreground', className)}>
      <Icon aria-hidden />
      <AlertDescription>{t(`notices.${notice}`)}</AlertDescription>
    </Alert>
  );
}
