import type { SeamLinkProps } from '@orvelle/app-core/seams/seam-types.ts';
import { Link } from '@tanstack/react-router';
import { searchObject, splitHref } from '../../lib/routable.ts';

export function SharedLink({ href, ...props }: SeamLinkProps) {
  const { path, tail } = splitHref(href);
  // The router marks a link as the current page by itself; without `exact`, on every page below it too.
  return <Link to={path} search={searchObject(tail)} activeOptions={{ exact: true }} {...props} />;
}
