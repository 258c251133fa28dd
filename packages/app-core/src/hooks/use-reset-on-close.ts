import { useState } from 'react';

/**
 * For dialogs, which stay mounted while closed. `key` is what one is open for; `reset` runs during the
 * render that sees it change, and may therefore only set state of the calling component.
 */
export function useResetOnClose(key: string | boolean | null, reset: () => void) {
  const [seenKey, setSeenKey] = useState(key);
  if (key !== seenKey) {
    setSeenKey(key);
    reset();
  }
}
