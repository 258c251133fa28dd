import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { readHolding } from '@orvelle/app-core/wealth/holdings/read-holdings.ts';
import type { HoldingNeedsRow } from '@orvelle/app-core/wealth/needs-you-rows.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import { useRef, useState } from 'react';
import { toast } from 'sonner';
import { isTyping } from '../../../../lib/typing.ts';
import { useWealthApi } from '../../api.ts';

/** A dialog of the card, with what it was opened for. */
export type Door =
  { kind: 'sale' | 'rate'; holding: HoldingDetail } | { kind: 'price'; holding: Pick<HoldingDetail, 'id'> };

export type Doors = ReturnType<typeof useDoors>;

export function useDoors() {
  const api = useWealthApi();
  const t = useTranslations();
  // The door outlasts its closing, so that the dialog keeps its words while it fades.
  const [door, setDoor] = useState<Door | null>(null);
  const [isOpen, setOpen] = useState(false);
  const [readingId, setReadingId] = useState<string | null>(null);
  const presses = useRef(0);

  /** Only the last press opens anything: a slow answer never replaces the dialog that someone is filling in. */
  async function open(kind: Door['kind'], { holdingId, name }: Pick<HoldingNeedsRow, 'holdingId' | 'name'>) {
    const press = ++presses.current;
    if (kind === 'price') return show({ kind, holding: { id: holdingId } });
    setReadingId(holdingId);
    const holding = await readHolding(api, holdingId).catch(() => null);
    if (press !== presses.current) return;
    // The row's name tells accounts of one name apart. A sale takes the holding's own name into the books.
    if (holding && !isTyping())
      return show({ kind, holding: kind === 'rate' ? { ...holding, name } : holding });
    setReadingId(null);
    if (!holding) toast.error(t('wealth.holdings.load_one_failed'));
  }

  function show(next: Door) {
    setReadingId(null);
    setDoor(next);
    setOpen(true);
  }

  return { door, isOpen, readingId, open, setOpen };
}
