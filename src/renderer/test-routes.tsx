import { createMemoryHistory, Outlet, type RouteComponent, RouterProvider } from '@tanstack/react-router';
import { act, render } from '@testing-library/react';
import type { ComponentType, ReactNode } from 'react';
import { Fragment } from 'react';
import { IntlProviderWrapper } from './providers/intl-provider-wrapper.tsx';
import { LocaleProvider } from './providers/locale-provider.tsx';
import { SidePanelProvider } from './providers/side-panel-provider.tsx';
import { attachScreens, type Screens } from './route-screens.tsx';
import { type Build, thisBuild } from './route-table.ts';
import { createRouteTree } from './route-tree.ts';
import { createAppRouter } from './router.ts';

/** For tests: the real texts. */
export const InEnglish = ({ children }: { children?: ReactNode }) => (
  <LocaleProvider>
    <IntlProviderWrapper>{children}</IntlProviderWrapper>
  </LocaleProvider>
);

interface RoutesOptions {
  build?: Partial<Build>;
  screens?: Partial<Screens>;
  frame?: RouteComponent;
  wrapper?: ComponentType<{ children?: ReactNode }>;
}

/** For tests: the routes of this build, or of another one, entered at `href`. */
export async function renderRoutes(
  href: string,
  { build, screens = {}, frame = Outlet, wrapper = Fragment }: RoutesOptions = {},
) {
  const tree = createRouteTree({ ...thisBuild, ...build });
  const router = createAppRouter(tree, createMemoryHistory({ initialEntries: [href] }));
  attachScreens(router, frame, screens);
  await act(async () => {
    await router.load();
    render(
      <InEnglish>
        <SidePanelProvider>
          <RouterProvider router={router} />
        </SidePanelProvider>
      </InEnglish>,
      { wrapper },
    );
  });
  return { router, go: (to: string) => act(() => router.navigate({ href: to })) };
}
