import { useEffect } from 'react';
import { bridge } from '../lib/bridge.ts';
import { isDeepLinkRoute } from '../lib/routable.ts';
import { router } from '../router.ts';

/** A link that comes before the routed application is there waits in the router's history. */
export function useDeepLink() {
  useEffect(
    () =>
      bridge.onDeepLink((route) => {
        if (isDeepLinkRoute(route)) router.history.push(route);
      }),
    [],
  );
}
