import type { DateInput } from '@orvelle/utils/helpers/dates.ts';
import { useQueryClient } from '@tanstack/react-query';
import { queryKeys } from '../query/query-keys.ts';
import { useRead } from '../query/use-read.ts';
import type { AuthAnswer, AuthSecurity } from '../seams/auth-seam.ts';

export interface DeviceSession {
  token: string;
  userAgent?: string | null;
  ipAddress?: string | null;
  createdAt: DateInput;
  expiresAt: DateInput;
}

/** The service shows the list only after a recent sign-in. The card then says so, in place of a failure. */
export const SESSIONS_NOT_FRESH = 'not_fresh';

/** The devices that are signed in, or null when they could not be read. */
export type SessionsAnswer = DeviceSession[] | typeof SESSIONS_NOT_FRESH | null;

export function readSessions({ data, error }: AuthAnswer<DeviceSession[]>): SessionsAnswer {
  if (!error) return data ?? [];
  return error.code === 'SESSION_NOT_FRESH' ? SESSIONS_NOT_FRESH : null;
}

/** For after a lost answer: the sessions that there still are. Rejects when no list can tell. */
export async function remainingSessions(security: Pick<AuthSecurity, 'listSessions'>) {
  const sessions = readSessions(await security.listSessions());
  if (!Array.isArray(sessions)) throw new Error('The sessions could not be read');
  return sessions;
}

/**
 * The devices that are signed in. `answer` is undefined until it has come. The list is read again for each
 * new token: a new password or a change of the two-factor sign-in replaces this device's session, and may end
 * others.
 */
export function useDeviceSessions(currentToken: string, read: () => Promise<SessionsAnswer>) {
  const queryClient = useQueryClient();
  const key = queryKeys.account.sessions(queryKeys.scope());
  const { data, error, isLoading, refresh } = useRead({
    key,
    args: [currentToken],
    read: async () => (await read()) ?? Promise.reject(new Error('The sessions could not be read')),
    holdsOver: true,
    gcTime: 0, // a device that was signed out elsewhere must not show at the next visit
    retry: false,
  });

  function keepOnly(isKept: (session: DeviceSession) => boolean) {
    queryClient.setQueriesData<SessionsAnswer>({ queryKey: key }, (held) =>
      Array.isArray(held) ? held.filter(isKept) : held,
    );
  }

  const failure = isLoading ? undefined : null;
  const answer: SessionsAnswer | undefined = error ? failure : (data ?? undefined);
  return { answer, keepOnly, retry: () => void refresh() };
}
