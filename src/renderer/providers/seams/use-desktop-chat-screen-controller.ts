import type { ChatScreenController } from '@orvelle/app-core/chat/controller/controller-types.ts';
import { conflictingRunId } from '@orvelle/app-core/chat/errors/local-drive-errors.ts';
import { useCallback, useMemo } from 'react';
import { useOptionalChatControllerContext } from '../../components/side-panel/chat-controller-context.ts';
import { useConnectedFolder } from '../../hooks/use-connected-folder.ts';
import { useRuntimeHealth } from '../../hooks/use-runtime-health.ts';
import { openBilling } from '../../lib/billing.ts';
import { nativeApi } from '../../lib/native-api.ts';
import { openInBrowser } from '../../lib/open-in-browser.ts';

const filesOf = (projectId: string) => async (query: string) =>
  (await nativeApi.projects.folderFiles(projectId, query)).map((path) => ({ path }));

/** The window's controller, with what the shared screen cannot know of its lanes. Null without agents. */
export function useDesktopChatScreenController(): ChatScreenController | null {
  const controller = useOptionalChatControllerContext();
  const configUnreadable = useRuntimeHealth()?.configUnreadable ?? false;
  const folder = useConnectedFolder();

  const mentionProject = controller?.useLocalRunner && folder.path ? folder.projectId : null;
  const mentionSource = useMemo(() => mentionProject && filesOf(mentionProject), [mentionProject]);

  const resolveConflict = controller?.resolveConflict;
  const conflictRecovery = useCallback(
    (error: unknown) => (conflictingRunId(error) && resolveConflict) || null,
    [resolveConflict],
  );

  return useMemo(
    () =>
      controller && {
        ...controller,
        compactAvailable: !controller.useLocalRunner,
        spendsCredits: !controller.useLocalRunner,
        analyticsLane: controller.backendKind,
        conflictRecovery,
        configUnreadable,
        openBilling,
        openLink: openInBrowser,
        ...(mentionSource && { mentionSource }),
      },
    [controller, conflictRecovery, configUnreadable, mentionSource],
  );
}
