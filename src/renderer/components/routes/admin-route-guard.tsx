import { useHostSeam } from '@orvelle/app-core/seams/seams.tsx';
import { routes } from '@orvelle/config/routes.ts';
import { useNavigate } from '@tanstack/react-router';
import { type ReactNode, useEffect } from 'react';

/** No entry check: the role is known only inside the tree, and may change under an open page. */
export function AdminRouteGuard({ children }: { children: ReactNode }) {
  const role = useHostSeam().useRole();
  const navigate = useNavigate();
  // A role that is still unknown withholds the page, but keeps its address.
  const isRefused = role !== null && role !== 'admin';
  useEffect(() => {
    if (isRefused) void navigate({ to: routes.home, replace: true });
  }, [isRefused, navigate]);
  return role === 'admin' ? children : null;
}
