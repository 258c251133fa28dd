import { useCallback } from 'react';
import { confirmHolding } from '../writes/holding-writes.ts';
import { useWealthWrite } from '../writes/use-wealth-write.ts';

/** Gives each row its "Still correct". Rows do not wait for each other. */
export function useConfirmHolding() {
  const { run, busyKinds } = useWealthWrite({ concurrent: true });
  const confirm = useCallback(
    (holding: { id: string; name: string }) => () =>
      void run({ ...confirmHolding(holding), kind: holding.id }),
    [run],
  );
  return { confirm, confirmingIds: busyKinds };
}
