import type { RenderLink } from '@orvelle/ui/components/app/nav/nav-seams.ts';
import { Link } from '@tanstack/react-router';

/** The row says whether it is current. The router's own judgement is narrowed to where the two agree. */
export const renderSidebarLink: RenderLink = ({ href, className, children }) => (
  <Link to={href} className={className} activeOptions={{ exact: true }} activeProps={{}}>
    {children}
  </Link>
);
