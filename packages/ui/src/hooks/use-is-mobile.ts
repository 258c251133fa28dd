import { useCallback, useSyncExternalStore } from 'react';

const MOBILE_BREAKPOINT = 768;

export const useIsMobile = () => useIsNarrowerThan(MOBILE_BREAKPOINT);

export function useIsNarrowerThan(widthPx: number) {
  const subscribe = useCallback(
    (onChange: () => void) => {
      const query = window.matchMedia(`(max-width: ${widthPx - 1}px)`);
      query.addEventListener('change', onChange);
      return () => query.removeEventListener('change', onChange);
    },
    [widthPx],
  );
  return useSyncExternalStore(
    subscribe,
    () => window.innerWidth < widthPx,
    () => false,
  );
}
