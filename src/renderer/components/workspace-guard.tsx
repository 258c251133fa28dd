import { onWindowReturn } from '@orvelle/app-core/hooks/use-focus-generation.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useWorkspaceGuard } from '@orvelle/app-core/workspace/use-workspace-guard.ts';
import { STANDING, withdrawOffers } from '@orvelle/ui/lib/standing-toast.ts';
import { type RefObject, useEffect, useRef } from 'react';
import { toast } from 'sonner';
import { authClient, rereadWorkspaces } from '../lib/auth-client.ts';
import { forgetRemovals, isRemovedHere } from '../lib/workspace/remove-workspace.ts';
import { useWorkspace } from '../lib/workspace/use-workspace.ts';

/**
 * Once another window has switched the workspace, the service refuses every read of this window's screen. With
 * one id they lead to one toast.
 */
const CHANGED_ELSEWHERE_TOAST_ID = 'workspace-changed-elsewhere';
const LOST_TOAST_ID = 'workspace-lost';

/** Moves this window to the session's workspace when another window or device has switched it. */
export function WorkspaceGuard() {
  const { organizationId } = useWorkspace();
  const left = useRef<string>(null);
  useWorkspaceGuard({
    organizationId,
    refresh: rereadWorkspaces,
    notifyChanged() {
      left.current = organizationId;
    },
  });
  useMoveNotice(left);
  useEffect(() => withdrawOffers, [organizationId]);

  useEffect(() => onWindowReturn(rereadWorkspaces), []);

  return null;
}

/**
 * Says why the window has left a workspace, once the list of workspaces has been read again. Somebody who was
 * removed lands in their own books without having switched there, and may be away when it happens.
 */
function useMoveNotice(left: RefObject<string | null>) {
  const t = useTranslations('wealth.workspaces');
  const { data, isRefetching } = authClient.useListOrganizations();
  const last = useRef<typeof data>(null);
  const lostId = useRef<string>(null);

  // A list that has not changed stays the same object, so this follows the end of each read.
  useEffect(() => {
    if (!data || isRefetching) return;
    const isLost = ({ id }: { id: string }) => !isRemovedHere(id) && !data.some((each) => each.id === id);
    const lost = last.current?.find(isLost);
    last.current = data;
    const hasSwitched = data.some(({ id }) => id === left.current);
    left.current = null;
    if (data.some(({ id }) => id === lostId.current)) toast.dismiss(LOST_TOAST_ID); // the person is back in it
    if (hasSwitched) toast.info(t('changed_elsewhere'), { id: CHANGED_ELSEWHERE_TOAST_ID });
    if (!lost) return;
    lostId.current = lost.id;
    toast.dismiss(CHANGED_ELSEWHERE_TOAST_ID);
    toast.info(t('lost', { name: lost.name }), { ...STANDING, id: LOST_TOAST_ID });
  }, [data, isRefetching, t, left]);

  useEffect(
    () => () => {
      toast.dismiss(LOST_TOAST_ID);
      forgetRemovals();
    },
    [],
  );
}
