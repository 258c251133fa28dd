import type { PersonId } from '@orvelle/service-standin/people.ts';
import type { ServiceOptions } from '@orvelle/service-standin/service.ts';
import { controlOf, signIn } from '@orvelle/service-standin/test-client.ts';
import { cleanup, configure, getConfig, render, waitFor, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import type { ReactElement } from 'react';
import { toast } from 'sonner';
import { onTestFinished, vi } from 'vitest';
import type { NativeApi } from '../src/bridge/native-api.ts';
import { App } from '../src/renderer/app.tsx';
import { Shell } from '../src/renderer/components/shell.tsx';
import { authClient } from '../src/renderer/lib/auth-client.ts';
import { setToken } from '../src/renderer/lib/backend/bearer.ts';
import { queryClient } from '../src/renderer/lib/query-client.ts';
import { forgetAccount } from '../src/renderer/lib/session/forget-account.ts';
import { session } from '../src/renderer/lib/session/session-store.ts';
// The page asks for it a moment after its start, when a short test may have ended.
import '../src/renderer/providers/chat-controller-host.tsx';
import { attachScreens, screens } from '../src/renderer/route-screens.tsx';
import { router } from '../src/renderer/router.ts';
import { bridged, createPageBridge } from './page-bridge.ts';
import { startServiceInThread } from './start-service.ts';

/** How long `findBy…` and `waitFor` wait. Only a failing test ever does, so it can suit a busy machine. */
const PATIENCE_MS = 60_000;

/** Lent to an element that has no route of its own. */
const ELEMENT_ROUTE = '/dashboard';

/** Once mounted, the router ends a load only when React has drawn it, which between two tests nothing does. */
const { startTransition: unmountedTransition } = router;

interface ScreenOptions extends Omit<ServiceOptions, 'log'> {
  /** A seeded person; Nora when left out. */
  as?: PersonId;
  /** Runs before the page starts: for faults and data that its first reads should meet. */
  prepare?(stage: Stage): unknown;
  /** Families of the bridge to add or replace, such as `drive` or `updater`. */
  bridge?: Partial<NativeApi>;
}

export type Stage = Awaited<ReturnType<typeof setStage>>;
export type OpenScreen = Awaited<ReturnType<typeof openScreen>>;

/**
 * The whole interface without a browser, signed in to a service of its own, at a route or with an element in the
 * place of the routed screen. `now` sets the service's day and the page's. All is taken down when the test ends.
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

/** As `openScreen`, without waiting for the frame: for sign-in, onboarding and what else comes before it. */
export async function startApp(target: string | ReactElement, options: ScreenOptions = {}) {
  const { as: person = 'nora', prepare, bridge, ...serviceOptions } = options;
  const stage = await setStage(person, serviceOptions);
  await prepare?.(stage);

  const { api, requests } = createPageBridge(stage.service.origin, stage.client.bearer);
  const { asyncUtilTimeout } = getConfig();
  onTestFinished(() => {
    closePage();
    configure({ asyncUtilTimeout });
  });
  configure({ asyncUtilTimeout: PATIENCE_MS });
  window.api = bridged({ ...api, ...bridge });
  if (options.now)
    vi.useFakeTimers({ now: new Date(options.now), toFake: ['Date'], shouldAdvanceTime: true });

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
    /** Its `shell.openExternal`, `analytics.send` and `support.open` are spies. */
    bridge: api,
    queryClient,
    goTo: (href: string) => router.navigate({ href }),
    location: () => router.history.location.href,
  };
}

async function setStage(person: PersonId, options: ServiceOptions) {
  const service = await startServiceInThread(options);
  onTestFinished(service.close);
  return {
    service,
    control: controlOf(service),
    /** Shares the page's session, as a second window would. `signIn(service, …)` makes another device. */
    client: await signIn(service, person),
  };
}

/** The modules outlive a test, and with them all that the page keeps outside its tree. */
function closePage() {
  cleanup();
  router.startTransition = unmountedTransition;
  setToken(null);
  session.store.setState(session.store.getInitialState(), true);
  forgetAccount();
  toast.dismiss();
  localStorage.clear();
  sessionStorage.clear();
  vi.useRealTimers();
  releaseWindow();
  Reflect.deleteProperty(window, 'api');
}

/** The authentication client would let go of it a second after its last reader, when the window may be gone. */
function releaseWindow() {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  authClient.$store.atoms.session?.off();
  vi.runAllTimers();
  vi.useRealTimers();
}

/** The texts of the toasts that stand now, newest first. */
export const toasts = () =>
  [...document.querySelectorAll('[data-sonner-toast][data-removed=false] [data-title]')].map(
    (title) => title.textContent,
  );
