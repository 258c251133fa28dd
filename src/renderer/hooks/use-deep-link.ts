import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';
import { useEffect, useReducer } from 'react';
import { bridge } from '../lib/bridge.ts';
import { isDeepLinkRoute } from '../lib/routable.ts';
import { router } from '../router.ts';

const repeats = createEmitter();

/** A link that comes before the routed application is there waits in the router's history. */
export function useDeepLink() {
  useEffect(
    () =>
      bridge.onDeepLink((route) => {
        if (!isDeepLinkRoute(route)) return;
        const { href, search } = router.history.location;
        router.history.push(route);
        if (search && route === href) repeats.publish();
      }),
    [],
  );
}

/**
 * A key for a screen that reads its query once. A link with the very query that is shown changes nothing in the
 * router, yet it is news: a second sign-in was denied, a second checkout paid.
 */
export function useRepeatedLinkKey() {
  const [count, add] = useReducer((count: number) => count + 1, 0);
  useEffect(() => repeats.subscribe(add), []);
  return count;
}
