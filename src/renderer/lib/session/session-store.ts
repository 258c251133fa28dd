import type { AuthState, SessionAnswer, SessionInterruption } from '@orvelle/app-core/auth/auth-context.ts';
import { resolveSessionAnswer } from '@orvelle/app-core/auth/session-answer.ts';
import { createStore } from 'zustand/vanilla';
import { authClient, readWorkspacesAfresh } from '../auth-client.ts';
import { getToken, isSessionHeld, setToken } from '../backend/bearer.ts';
import { bridge } from '../bridge.ts';
import { forgetAccount, forgetStoredFigures } from './forget-account.ts';

/** A service that is slow to answer must not keep somebody's books on screen after they asked to leave. */
const SIGN_OUT_PATIENCE_MS = 2_000;

/** A service may accept a request and stay silent, for which the host waits two minutes. */
export const SILENCE_MS = 8_000;

const fetchSession = () =>
  resolveSessionAnswer({ readToken: getToken, getSession: () => authClient.getSession() });

/** What the page believes about the session. */
export function createSessionStore() {
  const store = createStore<AuthState>(() => ({
    user: null,
    isPending: true,
    sessionResolved: false,
    refresh,
    signOut,
  }));
  let signingOut: Promise<void> | null = null;
  let isInDoubt = false;

  async function restore() {
    let silence: ReturnType<typeof setTimeout> | undefined;
    try {
      const token = await bridge.auth.getToken();
      if (token) setToken(token);
      // The answer is taken all the same when it comes.
      silence = setTimeout(
        () => store.setState({ isPending: false, interruption: 'unreachable' }),
        SILENCE_MS,
      );
      await refresh();
    } catch (error) {
      console.warn('The stored session could not be read', error);
    }
    clearTimeout(silence);
    store.setState({ isPending: false });
  }

  async function refresh(): Promise<SessionAnswer> {
    const askedWith = getToken();
    const answer = await fetchSession();
    // A sign-in or sign-out came in between, which this answer would undo.
    if (!isSessionHeld(askedWith)) return refresh();
    // A sign-out shows the sign-in itself, and not before the stored bearer is gone.
    if (!signingOut) apply(answer, interruptionOf(answer, askedWith, store.getState().interruption));
    return answer;
  }

  /**
   * For when the session may have ended, or its person's role have changed. Nothing else changes anything: a route
   * may refuse for reasons of its own, and would be asked again.
   */
  async function doubt() {
    if (isInDoubt || !store.getState().user) return;
    isInDoubt = true;
    const answer = await fetchSession();
    isInDoubt = false;
    const { user } = store.getState();
    const isNews = answer.known && (!answer.user || answer.user.role !== user?.role);
    if (user && isNews) await refresh();
  }

  function apply(answer: SessionAnswer, interruption?: SessionInterruption) {
    if (!answer.known) return store.setState({ sessionResolved: false, interruption });
    const previous = store.getState().user;
    store.setState({ user: answer.user, sessionResolved: true, interruption });
    if (previous && previous.id !== answer.user?.id) forgetAccount();
    // The session may have been ended elsewhere while the application was closed.
    else if (!answer.user) forgetStoredFigures();
    if (previous && answer.user && previous.id !== answer.user.id) readWorkspacesAfresh();
  }

  function signOut(interruption?: 'ended'): Promise<void> {
    signingOut ??= leave(interruption).finally(() => {
      signingOut = null;
    });
    return signingOut;
  }

  async function leave(interruption?: 'ended') {
    // At once, in case the window is closed during the wait: the next start must not find the way back in.
    forgetStoredFigures();
    bridge.auth.clearToken().catch(() => {}); // tried again below
    await endSessionAtService();
    setToken(null);
    try {
      await bridge.auth.clearToken();
    } finally {
      apply({ known: true, user: null }, interruption);
    }
  }

  return { store, restore, doubt };
}

function interruptionOf(
  answer: SessionAnswer,
  bearer: string | null,
  standing?: SessionInterruption,
): SessionInterruption | undefined {
  if (!answer.known) return 'unreachable';
  // The bearer of an ended session is thrown away, and a read without one must not take back the word on why.
  return answer.user === null && (bearer !== null || standing === 'ended') ? 'ended' : undefined;
}

/** Made outside the tree, so that it can be restored before anything is drawn. */
export const session = createSessionStore();

/** Never rejects, and leaves the request running when it stops waiting for it. */
function endSessionAtService() {
  const patience = new Promise((resolve) => setTimeout(resolve, SIGN_OUT_PATIENCE_MS));
  return Promise.race([authClient.signOut().catch(() => {}), patience]);
}
