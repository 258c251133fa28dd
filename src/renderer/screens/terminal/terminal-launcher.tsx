import { desktopCliName } from '@orvelle/agent-core-types/desktop-clis.ts';
import { onProvidersChanged } from '@orvelle/app-core/chat/prefs/page-chat-prefs.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { readAgain } from '@orvelle/app-core/query/read-again.ts';
import type { LocalCliTool } from '@orvelle/runner-protocol/local-api.ts';
import { Button } from '@orvelle/ui/components/ui/button.tsx';
import { EmptyState } from '@orvelle/ui/components/ui/empty-state.tsx';
import { cx } from '@orvelle/ui/lib/cx.ts';
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { SquareTerminal, Terminal } from 'lucide-react';
import { type ReactNode, type Ref, useEffect } from 'react';
import { localDrive } from '../../lib/agents/local-drive-client.ts';
import { TERMINAL_CLI_IDS, type TerminalCliId } from '../../lib/agents/terminal.ts';
import { nativeApi } from '../../lib/native-api.ts';

const queryKey = ['terminal-connected-clis'];

/** Null while the runtime has not answered, which does not mean that nothing is connected. */
function useConnectedClis() {
  const queryClient = useQueryClient();
  useEffect(() => {
    const relist = () => void readAgain(queryClient, { queryKey });
    const subscriptions = [nativeApi.events.onRunnerReady(relist), onProvidersChanged(relist)];
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
    };
  }, [queryClient]);
  const queryFn = () => localDrive.tools().catch(() => null);
  return useQuery({ queryKey, queryFn, staleTime: 0 }).data ?? null;
}

interface TerminalToolOption {
  id: TerminalCliId;
  displayName: string;
  needsReauth: boolean;
  notConnected: boolean;
}

/**
 * Every CLI can be started, since a terminal needs only its program. A missing connection only adds a link.
 */
const terminalToolOptions = (connected: readonly LocalCliTool[] | null): TerminalToolOption[] =>
  TERMINAL_CLI_IDS.map((id) => {
    const entry = connected?.find(({ toolId }) => toolId === id);
    return {
      id,
      displayName: desktopCliName(id),
      needsReauth: entry?.authHealth === 'needs-reauth',
      notConnected: connected !== null && !entry,
    };
  });

interface TerminalLauncherProps {
  onLaunch(cli: string): void;
  onConnect(cli: string): void;
  titleRef?: Ref<HTMLElement>;
  children: ReactNode;
}

export function TerminalLauncher({ onLaunch, onConnect, titleRef, children }: TerminalLauncherProps) {
  const t = useTranslations('agents');
  return (
    <div className="flex min-h-0 flex-1 flex-col gap-4 overflow-y-auto px-4 pb-4">
      <EmptyState
        variant="bare"
        icon={SquareTerminal}
        title={
          <span ref={titleRef} className="font-semibold">
            {t('terminal.empty_title')}
          </span>
        }
        description={t('terminal.empty_body')}
        className="pt-8 pb-2"
      />
      <ul className="squircle-lg shrink-0 divide-y overflow-clip bg-card shadow-card">
        {terminalToolOptions(useConnectedClis()).map(({ id, displayName, needsReauth, notConnected }) => (
          <li key={id} className="relative">
            <button
              type="button"
              onClick={() => onLaunch(id)}
              className="icons flex h-11 w-full items-center gap-2.5 px-3 font-medium hover:bg-accent hover:text-accent-foreground focus-visible:-outline-offset-3"
            >
              <Terminal aria-hidden className="text-muted-foreground" />
              <span id={`launch-${id}`}>{displayName}</span>
            </button>
            {(notConnected || needsReauth) && (
              <Button
                variant="link"
                size="sm"
                aria-describedby={`launch-${id}`}
                onClick={() => onConnect(id)}
                className={cx('absolute top-1.5 right-1 px-3', needsReauth && 'text-warning')}
              >
                {t(notConnected ? 'connect' : 'terminal.needs_reauth')}
              </Button>
            )}
          </li>
        ))}
      </ul>
      {children}
    </div>
  );
}
