import { useRead } from '@orvelle/app-core/query/use-read.ts';
import { useSettingsQuestion } from '@orvelle/app-core/wealth/settings-read.ts';
import { useWealthApi } from '@orvelle/ui/components/wealth/api.ts';
import { useWorkspace } from '@orvelle/ui/components/wealth/workspace.ts';

/** The active workspace's settings. They stay on screen while a return of the window reads them again. */
export const useWealthSettingsQuery = () =>
  useRead({ ...useSettingsQuestion(useWealthApi(), useWorkspace().key), holdsOver: true });
