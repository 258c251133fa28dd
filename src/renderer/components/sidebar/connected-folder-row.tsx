import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { config } from '@orvelle/config/app-config.ts';
import { SidebarMenuButton } from '@orvelle/ui/components/ui/sidebar-menu.tsx';
import { Skeleton } from '@orvelle/ui/components/ui/skeleton.tsx';
import { cx } from '@orvelle/ui/lib/cx.ts';
import { CircleAlert, Folder, FolderPlus } from 'lucide-react';
import { useConnectedFolder, useConnectFolder } from '../../hooks/use-connected-folder.ts';
import { folderBasename } from '../../lib/connected-folder/connected-folder.ts';
import { folderErrorKey } from '../../lib/connected-folder/folder-errors.ts';
import { NavLink } from '../nav-link.tsx';

export function ConnectedFolderRow() {
  const t = useTranslations('projects');
  const { projectId, status, path, error, busy } = useConnectedFolder();
  const connect = useConnectFolder();

  // The runtime usually does not run until an agent is first used. The project's settings explain that.
  if (projectId === null || status === 'unreachable') return null;
  if (status !== 'ready') {
    return (
      <div className="flex h-7 items-center gap-2.5 px-2.5 rail:hidden">
        <Skeleton className="size-4" />
        <Skeleton className="h-3 w-24" />
      </div>
    );
  }

  const granted = path === null ? null : { Icon: Folder, label: folderBasename(path), hint: path };
  const refused = error && {
    Icon: CircleAlert,
    label: t('folder.row_error'),
    hint: t(folderErrorKey(error)),
  };
  const offer = { Icon: FolderPlus, label: t('folder.row_connect'), hint: t('folder.row_connect') };
  const { Icon, label, hint } = refused ?? granted ?? offer;

  return (
    <SidebarMenuButton
      size="sm"
      title={hint}
      aria-label={refused ? `${label}. ${hint}` : hint}
      className={cx(
        'font-normal rail:hidden',
        !granted && 'text-muted-foreground',
        error && 'text-destructive',
      )}
      {...(granted
        ? { render: <NavLink href={config.routes.settingsProject} /> }
        : // `disabled` would take the focus away. The store ignores a second press.
          { 'aria-disabled': busy, onClick: () => void connect() })}
    >
      <Icon />
      <span className="truncate">{label}</span>
      {busy && <span className="ml-auto shrink-0 text-muted-foreground">{t('folder.working')}</span>}
    </SidebarMenuButton>
  );
}
