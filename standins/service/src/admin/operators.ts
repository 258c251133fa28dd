import { createMiddleware } from 'hono/factory';
import { type Auth, actorOf, sessionOf } from '../auth/auth.ts';
import { Refusal, unauthorized } from '../refusal.ts';
import type { ServiceEnv } from '../request-context.ts';

export const noSuchAccount = () => new Refusal(404, 'USER_NOT_FOUND', 'User not found');

/** One stored value may hold several roles, with commas. */
export const isOperatorRole = (stored: unknown) =>
  typeof stored === 'string' && stored.split(',').includes('admin');

/** Asks for the session itself, so that no other kind of bearer gets in, and for the role as it is stored now. */
export const requireOperator = (auth: Auth) =>
  createMiddleware<ServiceEnv>(async (c, next) => {
    const signedIn = await sessionOf(auth, c.req.raw);
    if (!signedIn) throw unauthorized();
    if (!isOperatorRole(signedIn.user.role))
      throw new Refusal(403, 'FORBIDDEN', 'Only an operator may do this.');
    c.set('actor', actorOf(signedIn));
    await next();
  });
