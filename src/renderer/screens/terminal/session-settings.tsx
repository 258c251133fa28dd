import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { errorWords } from '@orvelle/app-core/lib/error-words.ts';
import { Button, type ButtonProps } from '@orvelle/ui/components/ui/button.tsx';
import {
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
} from '@orvelle/ui/components/ui/collapsible.tsx';
import { cx } from '@orvelle/ui/lib/cx.ts';
import { isRepeatedClick } from '@orvelle/ui/lib/stray-press.ts';
import { Check, ChevronDown, FolderOpen, TriangleAlert } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { FolderPick } from '../../../bridge/payloads/agents.ts';
import { pickTerminalFolder } from '../../lib/agents/terminal.ts';

const shouldExpandSessionSettings = (shown: { folderError: boolean; usingPickedFolder: boolean }) =>
  shown.folderError || shown.usingPickedFolder;

/** Held by the panel, so that a chosen folder stays when the launcher goes. */
export function useSessionSettings() {
  const t = useTranslations();
  const [folder, setFolder] = useState<FolderPick | null>(null);
  const [folderError, setFolderError] = useState('');
  const [isOpen, setOpen] = useState(false);

  const shouldExpand = shouldExpandSessionSettings({
    folderError: folderError !== '',
    usingPickedFolder: folder !== null,
  });
  useEffect(() => {
    if (shouldExpand) setOpen(true);
  }, [shouldExpand]);

  return {
    folder,
    folderError,
    isOpen,
    setOpen,
    dropFolder: () => setFolder(null),
    chooseFolder() {
      if (isRepeatedClick()) return;
      setFolderError('');
      pickTerminalFolder().then(
        (pick) => pick && setFolder(pick),
        (error) => setFolderError(errorWords(error, t)),
      );
    },
  };
}

const HEADING = 'text-xs font-medium text-muted-foreground';

export function SessionSettings({ folder, folderError, ...settings }: ReturnType<typeof useSessionSettings>) {
  const t = useTranslations('agents.terminal');
  return (
    <Collapsible open={settings.isOpen} onOpenChange={(next) => settings.setOpen(next)} className="shrink-0">
      <CollapsibleTrigger className="group/settings icons flex h-8 items-center gap-1.5 rounded-sm font-medium text-muted-foreground hover:text-foreground">
        {t('session_settings')}
        <ChevronDown
          aria-hidden
          className="transition-transform duration-150 group-data-panel-open/settings:rotate-180"
        />
      </CollapsibleTrigger>
      <CollapsibleContent className="duration-150">
        <div className="flex flex-col gap-0.5 pt-1">
          <h3 className={cx(HEADING, 'mb-1.5')}>{t('folder_label')}</h3>
          <FolderRow aria-pressed={!folder} onClick={settings.dropFolder}>
            <Check aria-hidden className={cx(folder && 'invisible')} />
            {t('folder_app')}
          </FolderRow>
          {folder && (
            <FolderRow aria-pressed title={folder.path}>
              <Check aria-hidden />
              <span className="exact truncate">{folder.path}</span>
            </FolderRow>
          )}
          <FolderRow onClick={settings.chooseFolder}>
            <FolderOpen aria-hidden className="text-muted-foreground" />
            {t('folder_choose')}
          </FolderRow>
          <p className="mt-1.5 text-xs text-muted-foreground">{t('folder_hint')}</p>
          {folderError && (
            <p role="alert" className="mt-1.5 text-xs text-destructive wrap-anywhere">
              {folderError}
            </p>
          )}
          <h3 className={cx(HEADING, 'mt-3.5')}>{t('approval_label')}</h3>
          <p className="mt-0.5">{t('approval_bypassed')}</p>
          <p className="icons mt-3.5 flex gap-2.5 text-xs text-muted-foreground">
            <TriangleAlert aria-hidden className="text-warning" />
            {t('read_disclosure')}
          </p>
        </div>
      </CollapsibleContent>
    </Collapsible>
  );
}

function FolderRow(props: ButtonProps) {
  return (
    <Button
      variant="ghost"
      size="sm"
      {...props}
      className="justify-start gap-2.5 font-normal text-foreground focus-visible:-outline-offset-3 aria-pressed:bg-accent aria-pressed:text-accent-foreground"
    />
  );
}
