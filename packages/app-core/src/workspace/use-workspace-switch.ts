import { useState } from 'react';

/**
 * Calls `reset` when one known workspace follows another; null means "not settled yet", and the first
 * known key is no switch. It runs during render, so that no frame shows the previous workspace's figures,
 * and may therefore only set state of the calling component.
 */
export function useWorkspaceSwitch(key: string | null, reset: () => void) {
  const [knownKey, setKnownKey] = useState(key);
  if (key !== null && key !== knownKey) {
    setKnownKey(key);
    if (knownKey !== null) reset();
  }
}
