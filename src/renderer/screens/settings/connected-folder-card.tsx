import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { Button } from '@orvelle/ui/components/ui/button.tsx';
import { FieldError } from '@orvelle/ui/components/ui/field.tsx';
import { Skeleton } from '@orvelle/ui/components/ui/skeleton.tsx';
import { TryAgainButton } from '@orvelle/ui/components/ui/try-again-button.tsx';
import { isRepeatedClick } from '@orvelle/ui/lib/stray-press.ts';
import { ActionRow, SectionCard } from '@orvelle/ui/screens/_shared/section-card.tsx';
import { RefreshCw } from 'lucide-react';
import { useConnectedFolder, useConnectFolder } from '../../hooks/use-connected-folder.ts';
import { connectedFoldersEnabled } from '../../lib/config.ts';
import { connectedFolderStore } from '../../lib/connected-folder/connected-folder.ts';
import type { ConnectedFolderState } from '../../lib/connected-folder/create-connected-folder-store.ts';
import { folderErrorKey } from '../../lib/connected-folder/folder-errors.ts';

export function ConnectedFolderCard() {
  const t = useTranslations('projects');
  const folder = useConnectedFolder();
  if (!connectedFoldersEnabled() || folder.projectId === null) return null;
  return (
    <SectionCard title={t('folder.title')} description={t('folder.description')}>
      <FolderBody {...folder} />
      <FieldError>{folder.error && t(folderErrorKey(folder.error))}</FieldError>
    </SectionCard>
  );
}

function FolderBody({ status, path, busy }: ConnectedFolderState) {
  const t = useTranslations('projects.folder');
  const connect = useConnectFolder();
  const { refresh, disconnect } = connectedFolderStore;

  // Connecting is not offered here: the picker would open for a choice that can't be stored.
  if (status === 'unreachable') {
    return (
      <ActionRow
        action={
          <TryAgainButton variant="outline" onClick={refresh}>
            {t('retry')}
          </TryAgainButton>
        }
      >
        <p className="text-muted-foreground">{t('unreachable')}</p>
      </ActionRow>
    );
  }
  if (status !== 'ready') return <Skeleton className="h-9" />;

  const act =
    path === null
      ? ({ run: connect, idle: 'connect', busy: 'connecting' } as const)
      : ({ run: disconnect, idle: 'disconnect', busy: 'disconnecting' } as const);
  const controls = (
    <div className="flex gap-2">
      <Button
        variant="ghost"
        size="icon"
        aria-label={t('recheck')}
        title={t('recheck')}
        disabled={busy}
        onClick={refresh}
      >
        <RefreshCw aria-hidden />
      </Button>
      <Button
        variant="outline"
        disabled={busy}
        focusableWhenDisabled
        onClick={() => isRepeatedClick() || act.run()}
      >
        {t(busy ? act.busy : act.idle)}
      </Button>
    </div>
  );

  return (
    <ActionRow action={controls}>
      {path === null ? (
        <p className="text-muted-foreground">{t('none')}</p>
      ) : (
        <>
          <p className="text-xs text-muted-foreground">{t('path_label')}</p>
          <p title={path} className="truncate font-mono">
            {path}
          </p>
        </>
      )}
    </ActionRow>
  );
}
