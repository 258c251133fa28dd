import { RouterProvider } from '@tanstack/react-router';
import { Shell } from './components/shell.tsx';
import { ChatShellProvider } from './providers/chat-shell-provider.tsx';
import { attachScreens, screens } from './route-screens.tsx';
import { router } from './router.ts';

attachScreens(router, Shell, screens);

/** The application itself, for a user whose session and workspace are settled. */
export function RoutedApp() {
  return (
    <ChatShellProvider>
      <RouterProvider router={router} />
    </ChatShellProvider>
  );
}
