import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import type { OpenState } from '../../../ui/form-dialog.tsx';
import { useWealthWrite } from '../../writes/use-wealth-write.ts';
import type { WealthWrite } from '../../writes/wealth-write.ts';

export interface RelationDialogProps extends OpenState {
  detail: HoldingDetail;
  onChanged(): unknown;
}

/** The one write of a dialog: refused, the dialog stays as it is; landed, it closes and the page reads again. */
export function useCorrection({ open, onOpenChange }: OpenState, onChanged: () => unknown) {
  const { run, isBusy } = useWealthWrite({ open });

  function save<Answer>(change: WealthWrite<Answer>) {
    void run(change, ({ wasDismissed }) => {
      if (!wasDismissed) onOpenChange(false);
      return onChanged();
    });
  }

  return { save, isBusy };
}
