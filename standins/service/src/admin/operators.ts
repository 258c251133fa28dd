import { oneAtATime } from '@orvelle/utils/helpers/one-at-a-time.ts';
import { createMiddleware } from 'hono/factory';
import { type Auth, actorOf, sessionOf } from '../auth/auth.ts';
import { Refusal, unauthorized } from '../refusal.ts';
import type { ServiceEnv } from '../request-context.ts';

export const noSuchAccount = () => new Refusal(404, 'USER_NOT_FOUND', 'User not found');

/** Two of the library's admin operations concern only the caller. */
export const OPEN_OPERATIONS = ['/api/auth/admin/has-permission', '/api/auth/admin/stop-impersonating'];

/** One stored value may hold several roles, with commas. */
export const isOperatorRole = (stored: unknown) =>
  typeof stored === 'string' && stored.split(',').includes('admin');

/** Asks for the session itself, so that no other kind of bearer gets in, and for the role as it is stored now. */
export function requireOperator(auth: Auth) {
  const inTurn = oneAtATime();

  return createMiddleware<ServiceEnv>((c, next) => {
    async function admit() {
      const signedIn = await sessionOf(auth, c.req.raw);
      if (!signedIn) throw unauthorized();
      // Nobody borrows the role: it may have been given since the impersonation began.
      if (!isOperatorRole(signedIn.user.role) || signedIn.session.impersonatedBy)
        throw new Refusal(403, 'FORBIDDEN', 'Only an operator may do this.');
      c.set('actor', actorOf(signedIn));
      await next();
    }

    if (c.req.method === 'GET') return admit();
    // Writes take turns, or two operators could each count on the other, and leave none.
    return inTurn(admit);
  });
}
