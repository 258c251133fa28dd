import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useWorkspaceGuard } from '@orvelle/app-core/workspace/use-workspace-guard.ts';
import { useEffect } from 'react';
import { toast } from 'sonner';
import { rereadActiveOrganization, rereadOrganizations } from '../lib/auth-client.ts';
import { useWorkspace } from '../lib/workspace/use-workspace.ts';

/** One for all refusals: a screen's reads are refused together. */
const CHANGED_ELSEWHERE_TOAST_ID = 'workspace-changed-elsewhere';

function rereadWorkspaces() {
  rereadOrganizations();
  rereadActiveOrganization();
}

/** Moves this window to the session's workspace when another window or device has switched it. */
export function WorkspaceGuard() {
  const t = useTranslations('wealth.workspaces');
  useWorkspaceGuard({
    organizationId: useWorkspace().organizationId,
    refresh: rereadWorkspaces,
    notifyChanged: () => toast.info(t('changed_elsewhere'), { id: CHANGED_ELSEWHERE_TOAST_ID }),
  });

  useEffect(() => {
    const rereadWhenShown = () => {
      if (document.visibilityState === 'visible') rereadWorkspaces();
    };
    document.addEventListener('visibilitychange', rereadWhenShown);
    return () => document.removeEventListener('visibilitychange', rereadWhenShown);
  }, []);

  return null;
}
