import { useState } from 'react';

/** The value, or the last one there was: a dialog that is opened for something fades out still naming it. */
export function useLastSet<Value>(value: Value | null): Value | null {
  const [last, setLast] = useState(value);
  if (value !== null && value !== last) setLast(value);
  return value ?? last;
}
