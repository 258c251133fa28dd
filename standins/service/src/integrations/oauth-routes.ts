import { isInAppPath } from '@orvelle/utils/helpers/redirects.ts';
import { type Context, Hono } from 'hono';
import { z } from 'zod';
import { readJson } from '../read-request.ts';
import { invalid, Refusal, wealthRefusal } from '../refusal.ts';
import type { Deps, ServiceEnv } from '../request-context.ts';
import { CATALOG, entryOf, signsIn } from './catalog.ts';
import {
  type Connections,
  canManage,
  type Placement,
  placeSchema,
  type Viewer,
  viewerOf,
} from './connections.ts';
import type { Handoffs } from './handoffs.ts';
import { SIGN_IN_PATH } from './sign-in-page.ts';

const newHandoff = placeSchema.extend({
  surface: z.string(),
  redirect: z.string().optional(),
  loopback: z
    .strictObject({ port: z.int().min(1).max(65_535), nonce: z.string().min(1).max(200) })
    .optional(),
});

const refusal = (outcome: 'placement_forbidden' | 'placement_left', message: string) =>
  new Refusal(403, outcome.toUpperCase(), message, { fields: { outcome } });

export function oauthRoutes(
  { database, live }: Deps,
  connections: Connections,
  handoffs: Handoffs,
  origin: string,
) {
  /** The sign-in that is already connected in this place, if there is one. A new one renews it. */
  function renewable(viewer: Viewer, { integrationId, scope }: Placement) {
    const row = connections
      .seenBy(viewer)
      .find((each) => each.integrationId === integrationId && each.scope === scope);
    if (row && !canManage(row, viewer))
      throw refusal('placement_forbidden', "Someone else's sign-in is connected here.");
    return row;
  }

  /**
   * Finds a sign-in that was allowed. The browser doesn't prove who has allowed it, so only the person who
   * began the sign-in hears of that.
   */
  function allowed(c: Context<ServiceEnv>, secret: 'pollId' | 'code', value: string) {
    const handoff = handoffs.by(secret, value);
    const isOwn =
      handoff?.userId === c.var.reader.id && handoff.placement.integrationId === c.req.param('provider');
    return isOwn && handoff.state === 'allowed' ? handoff : null;
  }

  return new Hono<ServiceEnv>()
    .get('/status', (c) => {
      const held = new Set(connections.seenBy(viewerOf(c)).map(({ integrationId }) => integrationId));
      return c.json({
        connected: Object.fromEntries(CATALOG.filter(signsIn).map(({ id }) => [id, held.has(id)])),
      });
    })
    .post('/:provider/handoff', async (c) => {
      const { scope, projectId, redirect, loopback } = await readJson(c, newHandoff);
      const entry = entryOf(c.req.param('provider'));
      if (!signsIn(entry)) throw invalid(`${entry.name} has no sign-in.`);
      const viewer = viewerOf(c, projectId);
      const placement = connections.placementOf(viewer, entry, scope);
      renewable(viewer, placement);
      const { startToken, pollId } = handoffs.mint({
        userId: viewer.userId,
        workspaceId: viewer.workspace.id,
        placement,
        redirect: redirect && isInAppPath(redirect) ? redirect : undefined,
        loopback,
      });
      return c.json({ startUrl: `${origin}${SIGN_IN_PATH}?token=${startToken}`, pollId });
    })
    .post('/:provider/handoff/poll', async (c) => {
      const { pollId } = await readJson(c, z.strictObject({ pollId: z.string() }));
      const handoff = allowed(c, 'pollId', pollId);
      return c.json(handoff ? { status: 'ready', code: handoff.code } : { status: 'pending' });
    })
    .post('/:provider/handoff/complete', async (c) => {
      const { code } = await readJson(c, z.strictObject({ code: z.string() }));
      const handoff = allowed(c, 'code', code);
      if (!handoff) throw wealthRefusal('not_found', 'No sign-in is waiting for this code.');
      handoffs.advance(handoff, 'claimed');

      const { reader, memberships, liveOrigin } = c.var;
      const { placement } = handoff;
      const workspace = memberships.find(({ id }) => id === handoff.workspaceId);
      const viewer = workspace && { userId: reader.id, workspace, projectId: placement.projectId };
      if (!viewer || (placement.scope === 'project' && !connections.hasProject(viewer)))
        throw refusal('placement_left', 'You no longer have access to where this sign-in was for.');

      database.transaction(() => {
        const id =
          renewable(viewer, placement)?.id ??
          connections.add(viewer, placement, entryOf(placement.integrationId).name);
        connections.authorize(id, reader.id, { checked: true, ok: true, identity: reader.email });
      });
      live.publish(handoff.workspaceId, 'd/integrations', liveOrigin);
      return c.json({ outcome: 'connected' });
    });
}
