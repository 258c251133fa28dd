import { useLatestRef } from '@orvelle/app-core/hooks/use-latest-ref.ts';
import { createWrapperMoves, type WrapperMove } from '@orvelle/app-core/wealth/holding/wrapper-moves.ts';
import { useState } from 'react';
import { toast } from 'sonner';
import { useDraft } from '../../../../hooks/use-draft.ts';
import { useTranslations } from '../../i18n.ts';
import { patchHolding } from '../../writes/holding-writes.ts';
import { useWealthWrite } from '../../writes/use-wealth-write.ts';
import { idsOf } from './tick-list.tsx';
import type { RelationDialogProps } from './use-correction.ts';

/** Moves one holding at a time and stops at the first refusal, so that nobody has to guess which half landed. */
export function useWrapperSave({ detail, open, onOpenChange, onChanged }: RelationDialogProps) {
  const t = useTranslations();
  // The moves go on when the dialog is closed over them. A refusal is a toast then.
  const write = useWealthWrite({ open, inlineError: open });
  const [moves] = useDraft(open, createWrapperMoves);
  const shownMoves = useLatestRef(open ? moves : null);
  const [isSaving, setIsSaving] = useState(false);

  async function make(move: WrapperMove) {
    const { send } = patchHolding(move.childId, { parent: move.goesIn ? detail.id : null });
    const { status } = await write.run({ send: (api) => send(api, moves.keyFor(move)) }, () =>
      moves.markLanded(move),
    );
    return status === 'ok';
  }

  async function makeAll(ticks: readonly string[]) {
    for (const move of moves.plan(ticks, idsOf(detail.children))) if (!(await make(move))) return false;
    return true;
  }

  async function save(ticks: readonly string[]) {
    if (isSaving) return;
    setIsSaving(true);
    write.clearError();
    if (await makeAll(ticks)) {
      toast.success(t('wealth.toast.inside_set', { name: detail.name }));
      if (shownMoves.current === moves) onOpenChange(false);
    }
    await onChanged();
    setIsSaving(false);
  }

  return { save, isSaving, error: write.error };
}
