import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import {
  type WealthHost,
  WealthHostProvider,
  type WealthWorkspace,
} from '@orvelle/ui/components/wealth/host.tsx';
import { browserWealthStorage } from '@orvelle/ui/components/wealth/storage.ts';
import { type ReactNode, useMemo } from 'react';
import { useRouteSearchParams } from '../hooks/use-route-location.ts';
import { api } from '../lib/api.ts';
import { backendStreamFetch } from '../lib/backend/backend-stream-fetch.ts';
import { getToken } from '../lib/backend/bearer.ts';
import { bridge } from '../lib/bridge.ts';
import { clientConfig } from '../lib/config.ts';
import { openInBrowser } from '../lib/open-in-browser.ts';
import { useWorkspace } from '../lib/workspace/use-workspace.ts';
import { activeWorkspaceKey } from '../lib/workspace/workspace-rules.ts';
import { withSealedFigures } from './sealed-figures.ts';
import { useWealthChat } from './use-wealth-chat.ts';
import { useWealthRouter, WealthLink } from './wealth-navigation.tsx';

const useWealthSessionUser = () => useAuth().user;

/** The same object while the workspace stays, since screens list it among the dependencies of their reads. */
function useDesktopWorkspace(): WealthWorkspace {
  const workspace = useWorkspace();
  const { organizationId, projectId } = workspace;
  const key = activeWorkspaceKey(workspace);
  return useMemo(() => ({ organizationId, projectId, key }), [organizationId, projectId, key]);
}

const desktopWealthHost: WealthHost = {
  Link: WealthLink,
  useRouter: useWealthRouter,
  useSearchParams: useRouteSearchParams,
  openExternal: openInBrowser,
  api,
  fetchWeb: backendStreamFetch,
  storage: withSealedFigures(browserWealthStorage(), getToken),
  useSessionUser: useWealthSessionUser,
  useWorkspace: useDesktopWorkspace,
  hasAssistant: clientConfig.agentsEnabled,
  useChat: useWealthChat,
  async openBillingPortal() {
    await bridge.openExternal(clientConfig.billingUrl);
    return { kind: 'done' };
  },
};

export function DesktopWealthHostProvider({ children }: { children?: ReactNode }) {
  return <WealthHostProvider host={desktopWealthHost}>{children}</WealthHostProvider>;
}
