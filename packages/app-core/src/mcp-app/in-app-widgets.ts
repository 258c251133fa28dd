import { toolRefreshDomain } from '@orvelle/ai/tool-refresh.ts';
import { config } from '@orvelle/config/app-config.ts';
import { fieldsOf, textOf } from '@orvelle/utils/helpers/records.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useCallback, useMemo } from 'react';
import { useApiClient } from '../api/use-api-client.ts';
import { publishDataRefresh } from '../data-refresh/data-refresh.ts';
import { useLatestRef } from '../hooks/use-latest-ref.ts';
import { isOrganizationKey, queryKeys } from '../query/query-keys.ts';
import { readAgain } from '../query/read-again.ts';
import { useRead } from '../query/use-read.ts';
import {
  useAuthSeam,
  useHostSeam,
  useIdentitySeam,
  useNavigationSeam,
  useWorkspace,
} from '../seams/seams.tsx';
import { type HeldWidgetCall, INLINE_ONLY, type McpAppView } from './view.ts';
import { markWidgetReadsStale } from './widget-reads.ts';
import {
  decideHeldCall,
  fetchWidgetLinks,
  ownPath,
  readResult,
  widgetTransport,
} from './widget-transport.ts';

export const inAppWidgetsEnabled = (
  { apps, enabled }: { apps?: boolean; enabled?: boolean } = config.mcpServer,
) => apps ?? enabled === true;

function useWidgetScope() {
  const userId = useIdentitySeam().useUser()?.id;
  const { organizationId, projectId } = useWorkspace();
  return useMemo(
    () => queryKeys.scope(userId, organizationId, projectId),
    [userId, organizationId, projectId],
  );
}

/** Null until the service has said which widget the tool links. */
export function useInAppWidgetId(toolName: string): string | null {
  const client = useApiClient();
  const { data: links } = useRead({
    key: queryKeys.ai.widgetLinks(useWidgetScope()),
    read: inAppWidgetsEnabled() ? () => fetchWidgetLinks(client) : null,
    staleTime: Infinity,
  });
  return links && Object.hasOwn(links, toolName) ? (links[toolName] ?? null) : null;
}

/** For the chat's Approve card, and never for a widget. */
export function useInAppApprovalDecider() {
  const client = useApiClient();
  const queryClient = useQueryClient();
  const workspaces = useLatestRef(useAuthSeam().organization.useListOrganizations());
  return useCallback(
    async (approval: HeldWidgetCall, approved: boolean, digest?: string) => {
      const decision = await decideHeldCall(client, approval, approved, digest);
      // One that failed may have run, and the service does not tell a window of its own writes.
      if (approved && decision.outcome !== 'stale') {
        await markWidgetReadsStale(queryClient);
        const domain = toolRefreshDomain(approval.toolName);
        if (domain) publishDataRefresh([domain]);
        else {
          // An invitation's answer, for which there is no signal.
          void workspaces.current.refetch();
          void readAgain(queryClient, { predicate: ({ queryKey }) => isOrganizationKey(queryKey) });
        }
      }
      return decision;
    },
    [client, queryClient, workspaces],
  );
}

/** A call may name another workspace than the active one, by its id or its name. */
function useIsOfActiveWorkspace(input: unknown): boolean {
  const { organizationId } = useWorkspace();
  const { data } = useAuthSeam().organization.useListOrganizations();
  const named = textOf(fieldsOf(input).workspace)?.trim();
  return !named || named === organizationId || named === data?.find(({ id }) => id === organizationId)?.name;
}

/** The pages show the active workspace's books, so a card of another's leads to none of them. */
function useOwnLinks(hasPages: boolean) {
  const { canNavigate, push } = useNavigationSeam();
  const { webUrl } = useHostSeam();
  return useMemo(() => {
    function routeOf(url: string) {
      const path = hasPages ? ownPath(url, webUrl) : null;
      return path !== null && canNavigate(path) ? path : null;
    }
    return {
      canOpenLink: (url: string) => routeOf(url) !== null,
      async openLink(url: string) {
        const route = routeOf(url);
        if (route !== null) push(route);
        return route !== null;
      },
    };
  }, [hasPages, canNavigate, push, webUrl]);
}

/** The view of one finished call. */
export function useInAppWidgetView(
  { name, input, output }: { name: string; input: unknown; output: unknown },
  { theme, locale, commit }: Pick<McpAppView, 'theme' | 'locale' | 'commit'>,
): McpAppView {
  const client = useApiClient();
  const queryClient = useQueryClient();
  const scope = useWidgetScope();
  const { projectId = null } = useWorkspace();
  const links = useOwnLinks(useIsOfActiveWorkspace(input));
  const transport = useMemo(
    () => widgetTransport(client, queryClient, scope, projectId),
    [client, queryClient, scope, projectId],
  );
  return useMemo(
    () => ({
      status: 'ready',
      toolName: name,
      input: fieldsOf(input),
      result: readResult({ ok: true, result: output }),
      theme,
      locale,
      commit,
      ...INLINE_ONLY,
      ...transport,
      ...links,
    }),
    [name, input, output, theme, locale, commit, transport, links],
  );
}
