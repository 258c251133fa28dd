import { bodyLimit } from 'hono/body-limit';
import { createMiddleware } from 'hono/factory';
import type { Auth } from './auth/auth.ts';
import { membershipsOf, wantedOrPersonal } from './auth/memberships.ts';
import { Refusal, wealthRefusal } from './refusal.ts';
import type { Deps, ServiceEnv } from './request-context.ts';

const MAX_BODY_BYTES = 8_388_608;

/** A page that calls the service itself, not through the host, arrives with this origin. */
export const refuseNullOrigin = createMiddleware(async (c, next) => {
  if (c.req.header('origin') === 'null')
    throw new Refusal(403, 'ORIGIN_REFUSED', 'A page without an origin may not call this service.');
  await next();
});

export const limitBody = bodyLimit({
  maxSize: MAX_BODY_BYTES,
  onError() {
    throw new Refusal(413, 'BODY_TOO_LARGE', 'That is too much to send at once.');
  },
});

/** Lets only a signed-in reader pass, in the workspace their screen shows, and fills the request's context. */
export const requireReader = (auth: Auth, { database }: Deps) =>
  createMiddleware<ServiceEnv>(async (c, next) => {
    // Only the bearer counts: a browser would send its cookies on behalf of any page.
    const headers = new Headers({ authorization: c.req.header('authorization') ?? '' });
    const signedIn = await auth.api.getSession({ headers });
    if (!signedIn) throw new Refusal(401, 'UNAUTHORIZED', 'Sign in to continue.');

    const { user, session } = signedIn;
    const memberships = membershipsOf(database, user.id);
    const workspace = wantedOrPersonal(memberships, session.activeOrganizationId);
    if (!workspace) throw new Refusal(403, 'NO_ACTIVE_ORGANIZATION', 'Choose a workspace first.');
    const shown = c.req.header('x-workspace-id');
    if (shown && shown !== workspace.id) throw wealthRefusal('workspace_changed');

    c.set('reader', { id: user.id, name: user.name });
    c.set('session', { id: session.id, activeWorkspaceId: session.activeOrganizationId ?? null });
    c.set('workspace', workspace);
    c.set('memberships', memberships);
    c.set('liveOrigin', c.req.header('x-live-origin'));
    await next();
  });
