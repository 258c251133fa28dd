import { Link } from '@tanstack/react-router';
import type { ComponentProps } from 'react';

/** A link whose list says which entry is current. Left alone, the router would mark "/settings" on every page below it. */
export function NavLink({ href, ...props }: ComponentProps<'a'> & { href: string }) {
  return <Link {...props} to={href} activeOptions={{ exact: true }} activeProps={{}} draggable={false} />;
}
