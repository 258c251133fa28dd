import { useState } from 'react';

export type EditDraft<Draft> = (change: Partial<Draft>) => void;

/** What a dialog's fields hold. Every opening starts afresh; closing changes nothing, so it fades out as it was. */
export function useDraft<Draft>(open: boolean, start: () => Draft): [Draft, EditDraft<Draft>] {
  const [draft, setDraft] = useState(start);
  const [wasOpen, setWasOpen] = useState(open);
  if (open !== wasOpen) {
    setWasOpen(open);
    if (open) setDraft(start());
  }
  return [draft, (change) => setDraft((current) => ({ ...current, ...change }))];
}
