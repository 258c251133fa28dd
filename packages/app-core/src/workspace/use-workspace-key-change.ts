import { useState } from 'react';

/**
 * Calls `reset` at the first settled key and at every other one after it; null means "not settled yet".
 * It runs during render, so that no frame shows the previous workspace's rows, and may therefore only
 * set state of the calling component.
 */
export function useWorkspaceKeyChange(key: string | null, reset: () => void) {
  const [heldKey, setHeldKey] = useState<string | null>(null);
  if (key !== null && key !== heldKey) {
    setHeldKey(key);
    reset();
  }
}
