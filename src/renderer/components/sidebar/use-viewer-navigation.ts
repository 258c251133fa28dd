import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { useHostSeam } from '@orvelle/app-core/seams/seams.tsx';
import { probeBanks, useSpendingNavAccess } from '@orvelle/app-core/sidebar/spending-access.ts';
import { useSidebarNavigation } from '@orvelle/app-core/sidebar/use-sidebar-navigation.ts';
import { isSidebarFeatureEnabled } from '@orvelle/config/sidebar-flags.ts';
import { withChatNav, withSpendingNav } from '@orvelle/config/wealth-sidebar.ts';
import { useWorkspaceAccess } from '@orvelle/ui/components/wealth/workspace-access.tsx';
import { useMemo } from 'react';
import { api } from '../../lib/api.ts';
import { sidebarConfig } from './sidebar-config.ts';

const probe = () => probeBanks(api);

/** The sidebar's entries for whoever is signed in, in the active workspace. */
export function useViewerNavigation() {
  const userRole = useHostSeam().useRole() ?? undefined;
  const hasSpending = useSpendingNavAccess(useAuth().user?.email, probe);
  const { canUseAi } = useWorkspaceAccess();
  const items = useMemo(
    () => withChatNav(withSpendingNav(sidebarConfig.navMain, hasSpending), canUseAi),
    [hasSpending, canUseAi],
  );
  return useSidebarNavigation({
    ...sidebarConfig,
    items,
    gates: { requires: isSidebarFeatureEnabled, userRole },
  });
}
