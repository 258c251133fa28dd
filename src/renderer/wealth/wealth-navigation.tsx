import type { WealthLinkProps, WealthRouter } from '@orvelle/ui/components/wealth/host.tsx';
import { Link, useNavigate } from '@tanstack/react-router';
import { useMemo } from 'react';
import { searchObject, splitHref } from '../lib/routable.ts';

/** The fragment, which `searchObject` leaves out, travels too: it names a part of a page, such as a row. */
function destinationOf(href: string) {
  const { path, tail } = splitHref(href);
  return { to: path, search: searchObject(tail), hash: tail.split('#')[1] };
}

export function WealthLink({ href, ...props }: WealthLinkProps) {
  return <Link {...destinationOf(href)} activeOptions={{ exact: true }} {...props} />;
}

export function useWealthRouter(): WealthRouter {
  const navigate = useNavigate();
  return useMemo(
    () => ({
      push: (href) => void navigate(destinationOf(href)),
      replace: (href) => void navigate({ ...destinationOf(href), replace: true }),
    }),
    [navigate],
  );
}
