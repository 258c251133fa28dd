import { useEffect, useLayoutEffect } from 'react';
import { useLatestRef } from '../hooks/use-latest-ref.ts';
import { onWorkspaceChanged, setDisplayedWorkspace } from './workspace-guard.ts';

interface WorkspaceGuardOptions {
  /** The workspace on screen. */
  organizationId: string | null;
  /** Reads the active workspace again. */
  refresh(): void;
  notifyChanged(): void;
}

/** Names the workspace on screen to the transport, and follows a switch that was made elsewhere. */
export function useWorkspaceGuard(options: WorkspaceGuardOptions) {
  const { organizationId } = options;
  const latest = useLatestRef(options);

  // Before the ordinary effects of the same commit, whose requests must already name it.
  useLayoutEffect(() => setDisplayedWorkspace(organizationId), [organizationId]);

  useEffect(
    () =>
      onWorkspaceChanged(() => {
        latest.current.refresh();
        latest.current.notifyChanged();
      }),
    [latest],
  );
}
