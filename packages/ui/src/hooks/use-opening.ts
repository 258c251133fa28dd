import { useState } from 'react';

/** What belongs to one opening of a surface: `start` makes it anew whenever the surface opens or closes. */
export function useOpening<Kept>(open: boolean | undefined, start: () => Kept): Kept {
  const [opening, setOpening] = useState(() => ({ open, kept: start() }));
  if (opening.open === open) return opening.kept;
  const kept = start();
  setOpening({ open, kept });
  return kept;
}
