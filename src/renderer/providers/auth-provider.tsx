import { AuthContext } from '@orvelle/app-core/auth/auth-context.ts';
import { useFocusGeneration } from '@orvelle/app-core/hooks/use-focus-generation.ts';
import { type ReactNode, useEffect } from 'react';
import { useStore } from 'zustand';
import { onUnauthorized } from '../lib/backend/auth-fetch.ts';
import { session } from '../lib/session/session-store.ts';

/** For a service that was out of reach while the network was up: no event tells of its return. */
const UNANSWERED_RETRY_MS = 10_000;

export function AuthProvider({ children }: { children?: ReactNode }) {
  const state = useStore(session.store);
  const { refresh } = state;
  const isUnanswered = !state.isPending && !state.sessionResolved;

  // Or a session that was ended elsewhere would leave screens that offer "Try again" for good.
  useEffect(() => onUnauthorized(session.doubt), []);

  // A role that was given elsewhere shows in no refusal.
  const returns = useFocusGeneration();
  useEffect(() => {
    if (returns > 0) void session.doubt();
  }, [returns]);

  useEffect(() => {
    if (!isUnanswered) return;
    const timer = setInterval(refresh, UNANSWERED_RETRY_MS);
    window.addEventListener('online', refresh);
    return () => {
      clearInterval(timer);
      window.removeEventListener('online', refresh);
    };
  }, [isUnanswered, refresh]);

  return <AuthContext value={state}>{children}</AuthContext>;
}
