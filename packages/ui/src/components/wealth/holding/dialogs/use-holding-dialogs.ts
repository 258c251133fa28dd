import { valueAction } from '@orvelle/app-core/wealth/holding/holding-actions.ts';
import type { RecordAction } from '@orvelle/wealth/vocab/holding-writes.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import { useState } from 'react';
import type { OpenState } from '../../../ui/form-dialog.tsx';
import { useSearchParams } from '../../navigation.tsx';
import { useWorkspaceAccess } from '../../workspace-access.tsx';
import { useWorkspaceStance } from '../../workspace-stance.ts';

type DialogName =
  'record' | 'sale' | 'link-price' | 'unlink-price' | 'currency' | 'account' | 'secured-by' | 'inside';

export interface RelationDialogProps extends OpenState {
  detail: HoldingDetail;
}

/** Which of the page's dialogs is open. */
export function useHoldingDialogs(detail: HoldingDetail) {
  const [shown, show] = useState<DialogName | null>(null);
  const [action, setAction] = useState<RecordAction>('valuation');

  function record(next: RecordAction) {
    setAction(next);
    show('record');
  }
  useRecordOnArrival(() => record(valueAction(detail)));

  const stateOf = (name: DialogName): OpenState => ({
    open: shown === name,
    onOpenChange: (open) => show(open ? name : null),
  });

  return { action, record, show, stateOf };
}

export type HoldingDialogsState = ReturnType<typeof useHoldingDialogs>;

/** Opens the dialog only once for each page, although "record=1" stays in the address. */
function useRecordOnArrival(openDialog: () => void) {
  const isAsked = useSearchParams().get('record') === '1';
  const { readOnly } = useWorkspaceAccess();
  // Until the reader's role is known, a viewer passes for an owner.
  const isKnown = useWorkspaceStance() !== null;
  const [isUsed, setIsUsed] = useState(false);
  if (isAsked && isKnown && !readOnly && !isUsed) {
    setIsUsed(true);
    openDialog();
  }
}
