import type { DateInput } from '@orvelle/utils/helpers/dates.ts';
import { useEffect, useState } from 'react';
import { useLatestRef } from '../hooks/use-latest-ref.ts';
import type { AuthAnswer } from '../seams/auth-seam.ts';

export interface DeviceSession {
  token: string;
  userAgent?: string | null;
  ipAddress?: string | null;
  createdAt: DateInput;
  expiresAt: DateInput;
}

/** The service shows the list only after a recent sign-in. That is advice, not a failure. */
export const SESSIONS_NOT_FRESH = 'not_fresh';

/** Null when the read failed. */
export type SessionsAnswer = DeviceSession[] | typeof SESSIONS_NOT_FRESH | null;

export function readSessions({ data, error }: AuthAnswer<DeviceSession[]>): SessionsAnswer {
  if (!error) return data ?? [];
  return error.code === 'SESSION_NOT_FRESH' ? SESSIONS_NOT_FRESH : null;
}

/**
 * `answer` is undefined until the first one. A new password or a two-factor change replaces this device's
 * session and may end the others, so another token asks for the list again.
 */
export function useDeviceSessions(currentToken: string, read: () => Promise<SessionsAnswer>) {
  const [answer, setAnswer] = useState<SessionsAnswer>();
  const [attempt, setAttempt] = useState(0);
  const latestRead = useLatestRef(read);

  useEffect(() => {
    let isWanted = true;
    void latestRead
      .current()
      .catch(() => null)
      .then((next) => isWanted && setAnswer(next));
    return () => {
      isWanted = false;
    };
  }, [currentToken, attempt, latestRead]);

  const keepOnly = (isKept: (session: DeviceSession) => boolean) =>
    setAnswer((held) => (Array.isArray(held) ? held.filter(isKept) : held));

  function retry() {
    setAnswer(undefined);
    setAttempt(attempt + 1);
  }

  return { answer, keepOnly, retry };
}
