import { type RefObject, useEffect, useRef } from 'react';

/** For work that outlives its component, and has to speak another way once that is gone. */
export function useIsMounted(): RefObject<boolean> {
  const isMounted = useRef(false);
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  return isMounted;
}
