import { rateTargetOf } from '@orvelle/app-core/wealth/record/rate-target.ts';
import type { OpenState } from '../../../ui/form-dialog.tsx';
import { LinkPriceDialog } from '../../record/link-price-dialog.tsx';
import { RateDialog } from '../../record/rate-dialog.tsx';
import { SoldItDialog } from '../../record/sold-it-dialog.tsx';
import type { Door } from './use-doors.ts';

interface DoorDialogProps extends OpenState {
  door: Door;
}

export function DoorDialog({ door, ...openState }: DoorDialogProps) {
  switch (door.kind) {
    case 'sale':
      return <SoldItDialog {...openState} detail={door.holding} />;
    case 'rate':
      return <RateDialog {...openState} target={rateTargetOf(door.holding)} />;
    case 'price':
      return <LinkPriceDialog {...openState} holdingId={door.holding.id} />;
  }
}
