import { useManualAddDialog } from '@orvelle/ui/components/wealth/add-holding/manual-add-context.tsx';
import { ManualAddDialog } from '@orvelle/ui/components/wealth/add-holding/manual-add-dialog.tsx';
import { useEffect, useEffectEvent } from 'react';
import { useWealthSettingsQuery } from './use-wealth-settings-query.ts';

export function AddByHandDialog() {
  const { open } = useManualAddDialog();
  const { data, isStale, refetch } = useWealthSettingsQuery();

  // This reader never mounts again. A read that failed at the start, or a currency that was changed
  // elsewhere, would otherwise have amounts recorded in the wrong one for the rest of the day.
  const readIfStale = useEffectEvent(() => isStale && refetch({ cancelRefetch: false }));
  useEffect(() => {
    if (open) void readIfStale();
  }, [open]);

  return <ManualAddDialog baseCurrency={data?.org.baseCurrency} />;
}
