import { RouterProvider } from '@tanstack/react-router';
import { useLayoutEffect } from 'react';
import { Shell } from './components/shell.tsx';
import { ChatShellProvider } from './providers/chat-shell-provider.tsx';
import { attachScreens, screens } from './route-screens.tsx';
import { router } from './router.ts';

attachScreens(router, Shell, screens);

/** The first screen's code loads while the service is asked who is there, and the frame then stands at once. */
export const loadFirstScreen = () => void router.load();

/** The application itself, for a user whose session and workspace are settled. */
export function RoutedApp() {
  // Mounted a second time, the router doesn't look at where a link has taken its history meanwhile.
  useLayoutEffect(() => {
    if (router.state.location.href !== router.history.location.href) void router.load();
  }, []);

  return (
    <ChatShellProvider>
      <RouterProvider router={router} />
    </ChatShellProvider>
  );
}
