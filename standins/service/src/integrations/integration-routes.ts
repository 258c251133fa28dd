import { MAX_LABEL_CHARS } from '@orvelle/app-core/api/integration-routes.ts';
import { type Context, Hono } from 'hono';
import { z } from 'zod';
import { readJson } from '../read-request.ts';
import { wealthRefusal } from '../refusal.ts';
import type { Deps, ServiceEnv } from '../request-context.ts';
import { CATALOG, entryOf, probe } from './catalog.ts';
import { type Connections, canManage, placeSchema, recordOf, type Viewer, viewerOf } from './connections.ts';

const label = z.string().trim().max(MAX_LABEL_CHARS);
const credentials = z.record(z.string(), z.string());
const test = z.strictObject({ integrationId: z.string(), credentials });
const newConnection = placeSchema.extend({ ...test.shape, label });
const change = z.strictObject({ label, credentials }).partial();

export function integrationRoutes({ database, live }: Deps, connections: Connections) {
  function managed(viewer: Viewer, id: string) {
    const row = connections.find(viewer, id);
    if (!canManage(row, viewer)) throw wealthRefusal('forbidden');
    return row;
  }

  const announce = (c: Context<ServiceEnv>) =>
    live.publish(c.var.workspace.id, 'd/integrations', c.var.liveOrigin);

  function changed(c: Context<ServiceEnv>, viewer: Viewer, id: string) {
    announce(c);
    return c.json({ integration: recordOf(connections.find(viewer, id), viewer) });
  }

  return new Hono<ServiceEnv>()
    .get('/catalog', (c) => c.json({ catalog: CATALOG }))
    .get('/', (c) => {
      const viewer = viewerOf(c);
      return c.json({ integrations: connections.seenBy(viewer).map((row) => recordOf(row, viewer)) });
    })
    .post('/validate', async (c) => {
      const body = await readJson(c, test);
      return c.json(probe(entryOf(body.integrationId), body.credentials, c.var.reader.email));
    })
    .post('/', async (c) => {
      const body = await readJson(c, newConnection);
      const viewer = viewerOf(c, body.projectId);
      const entry = entryOf(body.integrationId);
      const placement = connections.placementOf(viewer, entry, body.scope);
      const verdict = probe(entry, body.credentials, c.var.reader.email);
      const id = database.transaction(() => {
        const added = connections.add(viewer, placement, body.label);
        connections.authorize(added, viewer.userId, verdict);
        return added;
      });
      return changed(c, viewer, id);
    })
    .patch('/:id', async (c) => {
      const body = await readJson(c, change);
      const viewer = viewerOf(c);
      const { id, integrationId } = managed(viewer, c.req.param('id'));
      const verdict = body.credentials && probe(entryOf(integrationId), body.credentials, c.var.reader.email);
      if (verdict) connections.authorize(id, viewer.userId, verdict);
      if (body.label !== undefined) connections.rename(id, body.label);
      return changed(c, viewer, id);
    })
    .delete('/:id', (c) => {
      connections.remove(managed(viewerOf(c), c.req.param('id')).id);
      announce(c);
      return c.json({ success: true });
    })
    .post('/:id/health', (c) => {
      const viewer = viewerOf(c);
      const { id } = connections.find(viewer, c.req.param('id'));
      connections.check(id);
      return changed(c, viewer, id);
    });
}
