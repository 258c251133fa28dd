import { CLIENT_SURFACES, CUSTOMER_TYPES } from '@orvelle/wealth/vocab/banks.ts';
import type { BankConnectRequest, BankConnectStart } from '@orvelle/wealth/wire/banks.ts';
import { Hono } from 'hono';
import { z } from 'zod';
import { readJson, readQuery } from '../read-request.ts';
import type { ServiceEnv } from '../request-context.ts';
import { key } from '../wealth/routes/fields.ts';
import { banksOverviewOf, connectionOf, importOf, offeredCountries } from './bank-reads.ts';
import { type Banks, demandBankOwner } from './banks.ts';
import { INSTITUTIONS } from './invented-banks.ts';

const country = z.string().length(2);

const connectBody: z.ZodType<BankConnectRequest> = z.strictObject({
  country,
  institutionId: key,
  customerType: z.enum(CUSTOMER_TYPES),
  reconnectConnectionId: key.optional(),
  origin: z.enum(CLIENT_SURFACES),
});
const mergeBody = z.strictObject({ holdingId: key, idempotencyKey: key });
const appBody = z.strictObject({
  applicationId: z.string().trim().min(1).max(200),
  privateKey: z.string().max(20_000),
});
const disconnectQuery = z.object({ deleteTransactions: z.enum(['true', 'false']).default('false') });

/** Mounted at /api/wealth/banks. Every role reads, and only the owner writes. */
export function bankRoutes(banks: Banks) {
  const { context } = banks;
  const { write } = context.ledger;
  const done = (_: unknown) => ({ ok: true });

  return new Hono<ServiceEnv>()
    .use(async (c, next) => {
      banks.demandOpen();
      if (c.req.method !== 'GET') demandBankOwner(c.var.workspace);
      await next();
    })
    .get('/', (c) => c.json(banksOverviewOf(context, c.var.workspace.id)))
    .get('/institutions', (c) => {
      const asked = readQuery(c, z.object({ country })).country;
      const isOffered = offeredCountries(context, c.var.workspace.id).includes(asked);
      const listed = INSTITUTIONS.filter((bank) => isOffered && bank.country === asked);
      return c.json({ institutions: listed.map(({ country: _, ...bank }) => bank) });
    })
    .post('/connect', async (c) => {
      const url = banks.askConsent(c.var.workspace.id, c.var.reader.id, await readJson(c, connectBody));
      return c.json<BankConnectStart>({ kind: 'redirect', url });
    })
    .get('/connections/:id/import', (c) => {
      const workspaceId = c.var.workspace.id;
      return c.json(importOf(context, workspaceId, banks.connection(workspaceId, c.req.param('id'))));
    })
    .post('/connections/:id/refresh', (c) =>
      c.json(
        write(c, undefined, (workspaceId) => {
          banks.refresh(workspaceId, c.req.param('id'));
          return connectionOf(context, workspaceId, banks.connection(workspaceId, c.req.param('id')));
        }),
      ),
    )
    .delete('/connections/:id', (c) => {
      const deletes = readQuery(c, disconnectQuery).deleteTransactions === 'true';
      return c.json(write(c, undefined, (id) => done(banks.disconnect(id, c.req.param('id'), deletes))));
    })
    .post('/accounts/:id/merge', async (c) => {
      const { holdingId, idempotencyKey } = await readJson(c, mergeBody);
      return c.json(write(c, idempotencyKey, (id) => banks.merge(id, c.req.param('id'), holdingId)));
    })
    .post('/accounts/:id/unlink', (c) =>
      c.json(write(c, undefined, (id) => done(banks.unlink(id, c.req.param('id'))))),
    )
    .put('/own-app', async (c) => {
      const form = await readJson(c, appBody);
      return c.json(write(c, undefined, (id) => ({ warnings: banks.saveApp(id, form) })));
    })
    .delete('/own-app', (c) => c.json(write(c, undefined, (id) => done(banks.removeApp(id)))));
}
