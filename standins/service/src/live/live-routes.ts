import type { HttpBindings } from '@hono/node-server';
import { RESPONSE_ALREADY_SENT } from '@hono/node-server/utils/response';
import { Hono } from 'hono';
import { Refusal, wealthRefusal } from '../refusal.ts';
import type { Deps, RequestContext, ServiceEnv } from '../request-context.ts';
import { type LiveStreams, scopeOf } from './live-streams.ts';

export function liveRoutes({ live }: Deps, streams: LiveStreams) {
  const { switches } = streams;
  return new Hono<ServiceEnv & { Bindings: HttpBindings }>()
    .get('/version', (c) => {
      const workspaceId = followedWorkspace(c.var, c.req.query('organizationId'));
      return c.json({
        stream: switches.servesStream && switches.announcesStream,
        scopes: [{ key: scopeOf(workspaceId), versions: live.versions(workspaceId) }],
      });
    })
    .get('/stream', (c) => {
      if (!switches.servesStream) throw new Refusal(501, 'STREAM_UNAVAILABLE', 'This server cannot stream.');
      streams.serve(c.env.outgoing, {
        readerId: c.var.reader.id,
        isStillAdmitted: c.var.isStillAdmitted,
        workspaceId: followedWorkspace(c.var, c.req.query('organizationId')),
        origin: c.var.liveOrigin,
      });
      return RESPONSE_ALREADY_SENT;
    });
}

function followedWorkspace({ workspace, memberships }: RequestContext, askedId = workspace.id) {
  if (!memberships.some(({ id }) => id === askedId)) throw wealthRefusal('not_found');
  return askedId;
}
