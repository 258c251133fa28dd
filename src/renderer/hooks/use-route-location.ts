// These ask the router itself, not its context: their callers may stand above the routed tree.
import { useRouterState } from '@tanstack/react-router';
import { useMemo } from 'react';
import { searchParamsOf } from '../lib/routable.ts';
import { router } from '../router.ts';

export function useRouteSearchParams(): URLSearchParams {
  const query = useRouterState({ router, select: ({ location }) => String(searchParamsOf(location.search)) });
  return useMemo(() => new URLSearchParams(query), [query]);
}

/** Such as "/holdings/$id": it holds no id and no query. Absent until a route has been resolved. */
export const useRoutePattern = (): string | undefined =>
  useRouterState({ router, select: ({ matches }) => String(matches.at(-1)?.fullPath ?? '') }) || undefined;
