import { useCallback } from 'react';
import { confirmHolding } from '../writes/holding-writes.ts';
import { useWealthWrite } from '../writes/use-wealth-write.ts';

/** Gives each row its "Still correct". Rows do not wait for each other. */
export function useConfirmHolding() {
  const { run } = useWealthWrite({ concurrent: true });
  return useCallback(
    (holding: { id: string; name: string }) => () => void run(confirmHolding(holding)),
    [run],
  );
}
