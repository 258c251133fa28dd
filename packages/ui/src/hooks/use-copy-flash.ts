import { useCallback, useEffect, useState } from 'react';
import { copyTextToClipboard } from '../lib/clipboard.ts';

export const COPY_FLASH_MS = 1500;

/** What every copy control stands on: `copied` holds for a moment after the latest copy that succeeded. */
export function useCopyFlash(timeoutMs = COPY_FLASH_MS) {
  const [copies, setCopies] = useState(0);

  useEffect(() => {
    if (copies === 0) return;
    const timer = setTimeout(() => setCopies(0), timeoutMs);
    return () => clearTimeout(timer);
  }, [copies, timeoutMs]);

  const copy = useCallback(async (text: string) => {
    const isCopied = await copyTextToClipboard(text);
    if (isCopied) setCopies((count) => count + 1);
    return isCopied;
  }, []);

  return [copies > 0, copy] as const;
}
