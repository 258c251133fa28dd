import { forgetLeftChats } from '@orvelle/app-core/chat/controller/conversations.ts';
import type { OrderInput, OrderName } from '@orvelle/service-standin/control/control-routes.ts';
import type { PersonId } from '@orvelle/service-standin/people.ts';
import type { ServiceOptions } from '@orvelle/service-standin/service.ts';
import { controlOf, signIn } from '@orvelle/service-standin/test-client.ts';
import { Toaster } from '@orvelle/ui/components/ui/toaster.tsx';
import { cleanup, render, waitFor, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import type { ReactElement } from 'react';
import { toast } from 'sonner';
import { onTestFinished, vi } from 'vitest';
import type { NativeApi } from '../src/bridge/native-api.ts';
import { App } from '../src/renderer/app.tsx';
import { Shell } from '../src/renderer/components/shell.tsx';
import { authClient } from '../src/renderer/lib/auth-client.ts';
import { setToken } from '../src/renderer/lib/backend/bearer.ts';
import type {} from '../src/renderer/lib/native-api.ts'; // declares `window.api`
import { queryClient } from '../src/renderer/lib/query-client.ts';
import { forgetAccount } from '../src/renderer/lib/session/forget-account.ts';
import { session } from '../src/renderer/lib/session/session-store.ts';
// The page loads these two modules a moment after its start. They are loaded here already, since a short test
// may be over by then.
import '../src/renderer/providers/chat-controller-host.tsx';
import '../src/renderer/screens/chat/chat-route.tsx';
import { attachScreens, screens } from '../src/renderer/route-screens.tsx';
import { router } from '../src/renderer/router.ts';
import type { Unpromised } from './cut-answer.ts';
import { bridged, createPageBridge } from './page-bridge.ts';
import { startServiceInThread } from './start-service.ts';

// A toast stays until its test ends. On a busy machine, its four seconds may be over before the test has
// looked at it.
vi.mock('../src/renderer/providers/toaster-provider.tsx', () => ({
  ToasterProvider: () => <Toaster duration={Infinity} />,
}));

/** The route on which an element is shown that has none of its own. */
const ELEMENT_ROUTE = '/dashboard';

/**
 * How the router ends the loading of a page before it is mounted. Afterwards it waits for React to draw,
 * which nothing does between two tests.
 */
const { startTransition: unmountedTransition } = router;

interface ScreenOptions extends Omit<ServiceOptions, 'log'> {
  /** One of the seeded people. Without it, this is Nora. */
  as?: PersonId;
  /** Runs before the page starts, to set up faults and data that its first reads should meet. */
  prepare?(stage: Stage): unknown;
  /** Families of the bridge to add or replace, such as `drive` or `updater`. */
  bridge?: Partial<NativeApi>;
  /**
   * Cuts each answer to what the service promises of it. What it may leave out is then missing, or null. Only
   * the page is answered so, and not `client`.
   */
  unpromised?: Unpromised;
}

export type Stage = Awaited<ReturnType<typeof setStage>>;
export type OpenScreen = Awaited<ReturnType<typeof openScreen>>;

/**
 * Opens the whole interface without a browser, signed in to a service of its own. `target` is a route, or an
 * element to show in place of a routed screen, and `now` sets the clock of both the service and the page.
 * Everything is closed when the test ends.
 */
export async function openScreen(target: string | ReactElement, options: ScreenOptions = {}) {
  const app = await startApp(target, options);
  const main = await waitFor(() => {
    const frame = document.querySelector<HTMLElement>('[data-slot=sidebar-inset]');
    if (!frame) throw new Error('The application has not drawn its frame');
    if (frame.querySelector('[data-slot=scroll-area][aria-busy]'))
      throw new Error('The frame has no screen yet');
    return frame;
  });
  return { ...app, main: within(main) };
}

/**
 * The same as `openScreen`, but it does not wait for the frame. This is for what comes before it, such as the
 * sign-in.
 */
export async function startApp(target: string | ReactElement, options: ScreenOptions = {}) {
  const { as: person = 'nora', prepare, bridge, unpromised, ...serviceOptions } = options;
  const stage = await setStage(person, serviceOptions);
  onTestFinished(closePage);
  if (options.now) setPageClock(options.now);
  await prepare?.(stage);

  const { api, requests } = createPageBridge(stage.service.origin, stage.client.bearer, unpromised);
  window.api = bridged({ ...api, ...bridge });

  const isRoute = typeof target === 'string';
  attachScreens(router, Shell, isRoute ? screens : { ...screens, [ELEMENT_ROUTE]: () => target });
  router.history.replace(isRoute ? target : ELEMENT_ROUTE);
  await router.load();
  void session.restore();
  render(<App />);

  return {
    ...stage,
    user: userEvent.setup(),
    /** What the page has sent so far, oldest first. */
    requests,
    /** The bridge to the host. Its `shell.openExternal`, `analytics.send` and `support.open` are spies. */
    bridge: api,
    queryClient,
    goTo: (href: string) => router.navigate({ href }),
    location: () => router.history.location.href,
  };
}

async function setStage(person: PersonId, options: ServiceOptions) {
  const service = await startServiceInThread(options);
  onTestFinished(service.close);
  const control = controlOf(service);
  return {
    service,
    control: {
      ...control,
      async order<Name extends OrderName>(name: Name, body?: OrderInput<Name>) {
        await control.order(name, body);
        // The page follows the service's clock, as the built application does in the end-to-end tests.
        if (name === 'clock') setPageClock((body as OrderInput<'clock'>).now);
      },
    },
    /**
     * Calls the service in the page's own session, as a second window would. `signIn(service, …)` gives
     * another device.
     */
    client: await signIn(service, person),
  };
}

const setPageClock = (now: Date | string) =>
  vi.useFakeTimers({ now: new Date(now), toFake: ['Date'], shouldAdvanceTime: true });

/**
 * Sets back all that the page keeps outside React. The modules stay loaded from one test to the
 * next, and with them their state.
 */
function closePage() {
  cleanup();
  router.startTransition = unmountedTransition;
  setToken(null);
  session.store.setState(session.store.getInitialState(), true);
  forgetAccount();
  forgetLeftChats();
  toast.dismiss();
  localStorage.clear();
  sessionStorage.clear();
  vi.useRealTimers();
  releaseWindow();
  Reflect.deleteProperty(window, 'api');
}

/**
 * Makes the authentication client let go of the window at once. By itself it would do so a second later,
 * when the window may be gone.
 */
function releaseWindow() {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  authClient.$store.atoms.session?.off();
  vi.runAllTimers();
  vi.useRealTimers();
}

/** The texts of the toasts on screen, newest first. */
export const toasts = () =>
  [...document.querySelectorAll('[data-sonner-toast][data-removed=false] [data-title]')].map(
    (title) => title.textContent,
  );
