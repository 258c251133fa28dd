import { useState } from 'react';

/** Follows `known` until it has once been true, and stays true from then on. */
export function useLatchedFlag(known: boolean): boolean {
  const [wasKnown, setWasKnown] = useState(known);
  if (known && !wasKnown) setWasKnown(true);
  return known || wasKnown;
}
