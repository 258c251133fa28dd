import { useState } from 'react';
import { confirmHolding } from '../../writes/holding-writes.ts';
import { useWealthWrite } from '../../writes/use-wealth-write.ts';

export type Confirmations = ReturnType<typeof useConfirmations>;

/** For "Still correct" and "Still there". A holding stays busy until the dashboard has been read again. */
export function useConfirmations() {
  const write = useWealthWrite({ concurrent: true });
  const [failedId, setFailedId] = useState<string | null>(null);

  async function confirm({ holdingId, name }: { holdingId: string; name: string }) {
    setFailedId(null);
    const { status } = await write.run({
      ...confirmHolding({ id: holdingId, name }, 'fallback'),
      kind: holdingId,
    });
    if (status === 'refused') setFailedId(holdingId);
  }

  return { confirm, busyIds: write.busyKinds, failedId };
}
