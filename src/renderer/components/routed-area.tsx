import { AppScrollArea } from '@orvelle/ui/components/ui/scroll-area.tsx';
import { Outlet } from '@tanstack/react-router';

/** Screens lay themselves out against this container, whose width the rail and the side panel change. */
export function RoutedArea() {
  return (
    <AppScrollArea className="@container/main min-w-0 flex-1">
      <Outlet />
    </AppScrollArea>
  );
}
