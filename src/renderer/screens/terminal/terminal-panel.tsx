import { useLatestRef } from '@orvelle/app-core/hooks/use-latest-ref.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { SessionSwitcher } from '@orvelle/ui/components/ai/sessions/session-switcher.tsx';
import { takeLostFocus } from '@orvelle/ui/components/ui/page.tsx';
import { Terminal } from 'lucide-react';
import { useRef, useState } from 'react';
import {
  closeTerminalTab,
  renameTerminalTab,
  setActiveTerminalTab,
  useTerminalTabs,
  workspaceTerminalTabs,
} from '../../lib/agents/terminal-tabs.ts';
import { useWorkspace } from '../../lib/workspace/use-workspace.ts';
import { useGuidedConnect } from '../settings/clis/guided-connect.tsx';
import { SessionSettings, useSessionSettings } from './session-settings.tsx';
import { TerminalLauncher } from './terminal-launcher.tsx';
import { TerminalLaunchView, TerminalSessionView } from './terminal-views.tsx';

/** The workspace's terminals, one of them on screen, or the launcher. */
export function TerminalPanel({ isShown }: { isShown: boolean }) {
  const t = useTranslations('agents');
  const project = useWorkspace().projectId ?? undefined;
  const workspaceKey = project ?? '';
  const { tabs, activeId, activeRow } = workspaceTerminalTabs(useTerminalTabs(), workspaceKey);
  const settings = useSessionSettings();
  const connect = useGuidedConnect();
  const launches = useRef(0);
  const [pending, setPending] = useState<{ number: number; cli: string } | null>(null);
  /** The session that was just opened, until its view has shown what it has printed. */
  const [launchedId, setLaunchedId] = useState<string | null>(null);
  const isShownNow = useLatestRef(isShown);
  // The launcher takes the focus from a terminal that has gone, but never from the page that is just starting.
  const [hasShownTerminal, setHasShownTerminal] = useState(false);
  if (!hasShownTerminal && (pending || activeRow)) setHasShownTerminal(true);

  function begin(cli: string) {
    setLaunchedId(null);
    setPending({ number: ++launches.current, cli });
  }
  function select(sessionId: string | null) {
    setPending(null);
    setLaunchedId(null);
    setActiveTerminalTab(workspaceKey, sessionId);
  }
  const close = (sessionId: string) => void closeTerminalTab(workspaceKey, sessionId).catch(() => {});

  function body() {
    if (pending) {
      return (
        <TerminalLaunchView
          key={pending.number}
          request={{ cli: pending.cli, folderId: settings.folder?.id, project }}
          workspaceKey={workspaceKey}
          onOpened={(sessionId) => {
            // Behind a closed panel the view is mounted later, when the CLI no longer waits for answers.
            setLaunchedId(isShownNow.current ? sessionId : null);
            setPending((newest) => (newest === pending ? null : newest));
          }}
          onRestart={() => begin(pending.cli)}
          onDismiss={() => setPending(null)}
        />
      );
    }
    if (activeRow) {
      const { sessionId, cli } = activeRow;
      return (
        <TerminalSessionView
          key={sessionId}
          row={activeRow}
          followsLaunch={sessionId === launchedId}
          onReplayed={() => setLaunchedId(null)}
          isShown={isShown}
          onRestart={() => {
            close(sessionId);
            begin(cli);
          }}
          onDismiss={() => close(sessionId)}
        />
      );
    }
    return (
      activeId === null && (
        <TerminalLauncher
          onLaunch={begin}
          onConnect={connect.open}
          titleRef={hasShownTerminal ? takeLostFocus : undefined}
        >
          <SessionSettings {...settings} />
        </TerminalLauncher>
      )
    );
  }

  return (
    <>
      {(tabs.length > 0 || pending) && (
        <SessionSwitcher
          icon={Terminal}
          sessions={tabs.map(({ sessionId, title }) => ({ id: sessionId, title, updatedAt: 0 }))}
          activeId={pending ? null : activeId}
          onSelect={select}
          onNew={() => select(null)}
          onRename={renameTerminalTab}
          onDelete={close}
          labels={{
            newChat: t('terminal.new_tab'),
            untitled: t('terminal.new_tab'),
            conversations: t('terminal.tabs_label'),
            rename: t('chat.rename'),
            delete: t('terminal.tab_close'),
            deleteConfirm: t('chat.delete_confirm'),
            cancel: t('cancel'),
          }}
          className="h-11 border-b pr-3 pl-2"
        />
      )}
      {body()}
      {connect.dialog}
    </>
  );
}
