import type {
  IntegrationCatalogEntry,
  IntegrationConnection,
} from '@orvelle/app-core/api/integration-routes.ts';
import { useNow } from '@orvelle/app-core/hooks/use-now.ts';
import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import {
  authKind,
  type ConnectionHealth,
  connectionHealthState,
  glyphKind,
  ownLabel,
} from '@orvelle/app-core/integrations/integration-model.ts';
import { formatRelativeFromNow } from '@orvelle/utils/helpers/dates.ts';
import { Ellipsis, LogIn, Pencil, RefreshCw, Unplug } from 'lucide-react';
import { ProviderGlyph } from '../../components/ai/providers/provider-glyph.tsx';
import { Badge } from '../../components/ui/badge.tsx';
import { Button } from '../../components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '../../components/ui/dropdown-menu.tsx';
import { StatusDot, type StatusDotTone } from '../../components/ui/status-dot.tsx';

const HEALTH_TONE: Record<ConnectionHealth, StatusDotTone> = {
  healthy: 'online',
  unhealthy: 'error',
  unknown: 'idle',
};

interface CardProps {
  connection: IntegrationConnection;
  /** Absent when the catalogue no longer names the connection's integration. */
  entry?: IntegrationCatalogEntry;
  rechecking: boolean;
  onRecheck(): void;
  onEdit(): void;
  onDisconnect(): void;
  /** Only for a sign-in that the reader may manage. */
  onReconnect?(): void;
}

const joined = (facts: unknown[]) => facts.filter(Boolean).join(' · ');

export function IntegrationConnectionCard(props: CardProps) {
  const { connection, entry, rechecking, onReconnect } = props;
  const { identity, scope, connectedBy, toolCount } = connection;
  const t = useTranslations('screens.integrations');
  const now = useNow();
  const { locale } = useLocale();
  const name = entry?.name ?? connection.integrationId;
  const health = connectionHealthState(connection);
  const scopeFixed = entry?.connectableScopes.length === 1;
  const isReconnectInFront = health === 'unhealthy';

  function caption() {
    if (connection.connectorLeft) return t('health.connector_left');
    if (health !== 'unhealthy') return t(health === 'healthy' ? 'health.ok' : 'health.unknown');
    return t(entry && authKind(entry) === 'signed-in' ? 'health.expired' : 'health.error');
  }

  // A check may be newer than the last tick of `now`, and its time must not read "in 20 seconds".
  const ago = (time: string) => formatRelativeFromNow(Math.min(Date.parse(time), now), now, locale);
  const account = joined([ownLabel(connection, name), identity && t('identity', { identity })]);
  const facts = joined([
    caption(),
    connection.health && t('checked_at', { time: ago(connection.health.checkedAt) }),
    scope !== 'user' && connectedBy && t('connected_by', { name: connectedBy }),
    entry?.kind === 'mcp' && toolCount != null && t('tool_count', { count: toolCount }),
  ]);

  return (
    <li
      aria-label={name}
      className="squircle-lg flex min-h-22 items-center gap-x-4 gap-y-3 bg-card px-4 py-3 shadow-card @max-[520px]:flex-wrap"
    >
      <div className="flex min-w-0 grow items-center gap-3.5 @max-[520px]:basis-full">
        <ProviderGlyph provider={{ name, kind: glyphKind(entry?.kind ?? 'api') }} />
        <div className="grid min-w-0 grid-cols-1 gap-0.5 text-xs text-muted-foreground">
          <div className="flex h-6 items-center gap-2">
            <span className="truncate text-sm font-medium text-foreground">{name}</span>
            {!scopeFixed && <Badge variant="muted">{t(`scope.${scope}`)}</Badge>}
          </div>
          {account && (
            <p title={account} className="truncate">
              {account}
            </p>
          )}
          <p title={facts} className="flex items-center gap-1.5">
            <StatusDot tone={HEALTH_TONE[health]} />
            <span className="truncate">{facts}</span>
          </p>
        </div>
      </div>
      <div className="ml-auto flex shrink-0 items-center gap-2">
        {onReconnect && isReconnectInFront && (
          <Button size="sm" variant="outline" onClick={onReconnect}>
            {t('reconnect')}
          </Button>
        )}
        <Button size="sm" variant="outline" loading={rechecking} onClick={props.onRecheck}>
          {!rechecking && <RefreshCw className="text-muted-foreground" />}
          {t(rechecking ? 'rechecking' : 'recheck')}
        </Button>
        {connection.canManage && (
          <DropdownMenu>
            <DropdownMenuTrigger
              aria-label={t('more_actions', { name })}
              render={<Button variant="ghost" size="icon-sm" className="-mr-1" />}
            >
              <Ellipsis />
            </DropdownMenuTrigger>
            <DropdownMenuContent align="end">
              {onReconnect && !isReconnectInFront && (
                <DropdownMenuItem onClick={onReconnect}>
                  <LogIn />
                  {t('reconnect')}
                </DropdownMenuItem>
              )}
              <DropdownMenuItem onClick={props.onEdit}>
                <Pencil />
                {t('edit.action')}
              </DropdownMenuItem>
              <DropdownMenuSeparator />
              <DropdownMenuItem variant="destructive" onClick={props.onDisconnect}>
                <Unplug />
                {t('disconnect')}
              </DropdownMenuItem>
            </DropdownMenuContent>
          </DropdownMenu>
        )}
      </div>
    </li>
  );
}
