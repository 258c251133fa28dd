import { type RefObject, useRef } from 'react';

/** Holds the latest render's value, so that a long-lived subscription need not be made again for it. */
export function useLatestRef<T>(value: T): RefObject<T> {
  const ref = useRef(value);
  ref.current = value;
  return ref;
}
