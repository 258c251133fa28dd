import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useManualAddDialog } from '@orvelle/ui/components/wealth/add-holding/manual-add-context.tsx';
import { ManualAddDialog } from '@orvelle/ui/components/wealth/add-holding/manual-add-dialog.tsx';
import { useWorkspace } from '@orvelle/ui/components/wealth/workspace.ts';
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { toast } from 'sonner';
import { useWealthSettingsQuery } from './use-wealth-settings-query.ts';

export function AddByHandDialog() {
  const t = useTranslations('wealth.manual');
  const { open, close } = useManualAddDialog();
  const { data, refresh } = useWealthSettingsQuery();

  // This reader never mounts again. A read that failed at the start, or a currency that was changed
  // elsewhere, would otherwise have amounts recorded in the wrong one for the rest of the day.
  useEffect(() => {
    if (open) void refresh();
  }, [open, refresh]);

  // What was typed is meant for the books it was opened in. The next Enter would add it to other ones.
  const { key } = useWorkspace();
  const leaveWorkspace = useEffectEvent(() => {
    if (!open) return;
    close();
    toast.info(t('closed_by_switch'));
  });
  const openedIn = useRef(key);
  useLayoutEffect(() => {
    if (key === null) return;
    if (openedIn.current !== null && key !== openedIn.current) leaveWorkspace();
    openedIn.current = key;
  }, [key]);

  return <ManualAddDialog baseCurrency={data?.org.baseCurrency} />;
}
