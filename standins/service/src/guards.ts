import { WORKSPACE_HEADER } from '@orvelle/config/tenancy.ts';
import { createMiddleware } from 'hono/factory';
import { type Auth, actorOf, sessionOf } from './auth/auth.ts';
import { membershipsOf, wantedOrPersonal } from './auth/memberships.ts';
import { Refusal, unauthorized, wealthRefusal } from './refusal.ts';
import type { Deps, ServiceEnv } from './request-context.ts';

const MAX_BODY_BYTES = 8_388_608;

/** Anybody on this machine may sign in as anybody. A web page whose name was pointed at it must not. */
export const requireLoopbackName = createMiddleware(async (c, next) => {
  if (!['127.0.0.1', 'localhost'].includes(new URL(c.req.url).hostname))
    throw new Refusal(403, 'HOST_REFUSED', 'This service answers only under its loopback address.');
  await next();
});

/** A page that calls the service itself, not through the host, arrives with this origin. */
export const refuseNullOrigin = createMiddleware(async (c, next) => {
  if (c.req.header('origin') === 'null')
    throw new Refusal(403, 'ORIGIN_REFUSED', 'A page without an origin may not call this service.');
  await next();
});

/** Reads even a refused body to its end: a client cut off while sending would see no answer. */
export const limitBody = createMiddleware(async (c, next) => {
  const { url, method, headers, body } = c.req.raw;
  if (!body) return next();
  const chunks: Uint8Array[] = [];
  let bytes = 0;
  for await (const chunk of body) {
    bytes += chunk.length;
    if (bytes <= MAX_BODY_BYTES) chunks.push(chunk);
  }
  if (bytes > MAX_BODY_BYTES) throw new Refusal(413, 'BODY_TOO_LARGE', 'That is too much to send at once.');
  c.req.raw = new Request(url, { method, headers, body: bytes > 0 ? Buffer.concat(chunks) : null });
  await next();
});

/** Lets only a signed-in reader pass, in the workspace their screen shows, and fills the request's context. */
export const requireReader = (auth: Auth, { database }: Deps) =>
  createMiddleware<ServiceEnv>(async (c, next) => {
    const signedIn = await sessionOf(auth, c.req.raw);
    if (!signedIn) throw unauthorized();

    const { user, session } = signedIn;
    const memberships = membershipsOf(database, user.id);
    const workspace = wantedOrPersonal(memberships, session.activeOrganizationId);
    if (!workspace) throw new Refusal(403, 'NO_ACTIVE_ORGANIZATION', 'Choose a workspace first.');
    const shown = c.req.header(WORKSPACE_HEADER);
    if (shown && shown !== workspace.id) throw wealthRefusal('workspace_changed');

    c.set('reader', { id: user.id, name: user.name, email: user.email });
    c.set('actor', actorOf(signedIn));
    c.set('session', { id: session.id, activeWorkspaceId: session.activeOrganizationId ?? null });
    c.set('workspace', workspace);
    c.set('memberships', memberships);
    c.set('liveOrigin', c.req.header('x-live-origin'));
    await next();
  });
