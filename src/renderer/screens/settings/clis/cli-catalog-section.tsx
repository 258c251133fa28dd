import { notifyProvidersChanged } from '@orvelle/app-core/chat/prefs/page-chat-prefs.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import {
  ProviderCard,
  ProviderGrid,
  ProviderGridSkeleton,
} from '@orvelle/ui/components/ai/providers/provider-card.tsx';
import { Button } from '@orvelle/ui/components/ui/button.tsx';
import { EmptyState } from '@orvelle/ui/components/ui/empty-state.tsx';
import { useWrite } from '@orvelle/ui/hooks/use-write.ts';
import { cx } from '@orvelle/ui/lib/cx.ts';
import { Download, RefreshCw, SquareTerminal } from 'lucide-react';
import { toast } from 'sonner';
import type { LocalDriveClient } from '../../../lib/agents/local-drive-client.ts';
import {
  buildCliCatalogRows,
  type CliCatalogRow,
  cliUpdateTargets,
  runCliInstall,
  runCliInstallAll,
} from './cli-catalog.ts';
import { useGuidedConnect } from './guided-connect.tsx';
import { useCliCatalog } from './use-cli-catalog.ts';

const STATUS = {
  connected: { key: 'status_connected', tone: 'connected' },
  'signed-out': { key: 'status_signed_out', tone: 'warning' },
  ready: { key: 'status_ready', tone: 'neutral' },
  'needs-signin': { key: 'status_needs_signin', tone: 'warning' },
  'not-installed': { key: 'status_not_installed', tone: 'neutral' },
} as const;

const ACTION = {
  'signed-out': 'sign_in_again',
  'needs-signin': 'sign_in',
  'not-installed': 'set_up',
} as const;

const UPDATE_ALL = 'update-all';

/** Each row has the same buttons, which are told apart by the name that they are described by. */
const nameIdOf = (toolId: string) => `cli-${toolId}`;

interface CliCatalogSectionProps {
  client: LocalDriveClient;
  /** True until the runtime has started, or has failed to. */
  isStarting: boolean;
}

export function CliCatalogSection({ client, isStarting }: CliCatalogSectionProps) {
  const tAgents = useTranslations('agents');
  const t = useTranslations('agents.cli_catalog');
  const tUnknown = useTranslations('screens.chat.errors');
  const catalog = useCliCatalog(client);
  const guided = useGuidedConnect();
  const connects = useWrite({ concurrent: true });
  const installs = useWrite();
  const rows = buildCliCatalogRows(catalog.entries);
  const updateTargets = cliUpdateTargets(rows);
  const isUpdatingAll = installs.busyKinds.includes(UPDATE_ALL);

  const handleConnect = ({ toolId, displayName: name }: CliCatalogRow) =>
    connects.run(async () => {
      const { status } = await client.connect(toolId).catch(() => ({ status: 'failed' }) as const);
      if (status === 'failed') {
        toast.error(t('connect_failed', { name }));
      } else if (status === 'connected') {
        toast.success(t('connected_toast', { name }));
        notifyProvidersChanged();
        await catalog.reload();
      } else {
        toast(t(status === 'needs-login' ? 'needs_signin_toast' : 'not_installed_toast', { name }));
        guided.open(toolId);
      }
    }, toolId);

  const handleInstall = ({ toolId, displayName: name }: CliCatalogRow) =>
    installs.run(async () => {
      const verdict = await runCliInstall(catalog.install, toolId);
      if (verdict.status === 'installed') toast.success(t('installed_toast', { name }));
      else if (verdict.status === 'user-managed') toast(t('user_managed_toast', { name }));
      else toast.error(t('install_failed', { name, reason: verdict.reason || tUnknown('generic') }));
    });

  const handleUpdateAll = () =>
    installs.run(async () => {
      const { installed, userManaged, failed } = await runCliInstallAll(catalog.install, updateTargets);
      const listed = (names: string[]) => ({ names: names.join(', ') });
      if (installed.length > 0) toast.success(t('update_all_done', listed(installed)));
      if (userManaged.length > 0) toast(t('update_all_user_managed', listed(userManaged)));
      if (failed.length > 0) toast.error(t('update_all_failed', listed(failed.map(({ name }) => name))));
    }, UPDATE_ALL);

  function actionFor(row: CliCatalogRow) {
    const { toolId, state } = row;
    if (state === 'connected') return null;
    if (state === 'ready') {
      const isConnecting = connects.busyKinds.includes(toolId);
      return (
        <Button
          size="sm"
          aria-describedby={nameIdOf(toolId)}
          loading={isConnecting}
          disabled={installs.isBusy}
          focusableWhenDisabled
          onClick={() => handleConnect(row)}
        >
          {t('connect')}
        </Button>
      );
    }
    if (row.install === 'install') {
      const isInstalling = catalog.installing?.toolId === toolId;
      return (
        <Button
          variant="outline"
          size="sm"
          aria-describedby={nameIdOf(toolId)}
          loading={isInstalling}
          disabled={installs.isBusy}
          focusableWhenDisabled
          onClick={() => handleInstall(row)}
        >
          {!isInstalling && <Download />}
          {t(isInstalling ? 'installing' : 'install')}
        </Button>
      );
    }
    return (
      <Button
        variant="outline"
        size="sm"
        aria-describedby={nameIdOf(toolId)}
        onClick={() => guided.open(toolId)}
      >
        {t(ACTION[state])}
      </Button>
    );
  }

  // A listing fails while the runtime is still starting, which says nothing about the CLIs.
  const isWaiting = rows.length === 0 && (isStarting || !catalog.loaded || catalog.refreshing);

  return (
    <div className="flex flex-col gap-4">
      <div>
        <div className="flex min-h-8 flex-wrap items-center justify-between gap-x-4">
          <h3 className="text-sm font-semibold">{tAgents('group_clis')}</h3>
          {catalog.loaded && (
            <div className="-mr-3 flex">
              {updateTargets.length > 0 && (
                <Button
                  variant="ghost"
                  size="sm"
                  loading={isUpdatingAll}
                  disabled={installs.isBusy}
                  focusableWhenDisabled
                  onClick={handleUpdateAll}
                >
                  {!isUpdatingAll && <Download />}
                  {t(isUpdatingAll ? 'updating_all' : 'update_all')}
                </Button>
              )}
              <Button
                variant="ghost"
                size="sm"
                disabled={catalog.refreshing || installs.isBusy}
                focusableWhenDisabled
                onClick={catalog.reload}
              >
                <RefreshCw className={cx(catalog.refreshing && 'animate-spin')} />
                {t('check_again')}
              </Button>
            </div>
          )}
        </div>
        <p className="max-w-150 text-sm text-pretty text-muted-foreground">{tAgents('group_clis_hint')}</p>
      </div>
      {isWaiting && <ProviderGridSkeleton />}
      {!isWaiting && rows.length === 0 && (
        <EmptyState
          icon={SquareTerminal}
          title={tAgents('no_clis_detected_title')}
          description={tAgents('connect_clis_hint')}
        />
      )}
      {rows.length > 0 && (
        <ProviderGrid>
          {rows.map((row) => (
            <ProviderCard
              key={row.toolId}
              nameId={nameIdOf(row.toolId)}
              provider={{ id: row.toolId, name: row.displayName, kind: 'runner' }}
              status={{ label: t(STATUS[row.state].key), tone: STATUS[row.state].tone }}
              subtitle={
                catalog.installing?.toolId === row.toolId
                  ? (catalog.installing.progress ?? t('installing'))
                  : undefined
              }
              actions={actionFor(row)}
            />
          ))}
        </ProviderGrid>
      )}
      {guided.dialog}
    </div>
  );
}
