import { toDecimalString } from '@orvelle/wealth/decimal.ts';
import { Hono } from 'hono';
import { ownerOf } from '../auth/memberships.ts';
import type { Deps, ServiceEnv } from '../request-context.ts';
import type { Credits } from './credits.ts';

export function billingRoutes({ database }: Deps, credits: Credits) {
  return new Hono<ServiceEnv>().get('/status', (c) => {
    const { reader, workspace } = c.var;
    const payer = ownerOf(database, workspace.id) ?? reader;
    const { total, ofPlan, planExpiresAt } = credits.balanceOf(payer.id);
    const shared = { entityId: payer.id, isActive: planExpiresAt !== null, hasCredits: total.gt(0) };
    // Whoever spends somebody else's balance learns who pays, not how much is left.
    return c.json(
      payer.id === reader.id
        ? {
            ...shared,
            credits: toDecimalString(total),
            planCredits: toDecimalString(ofPlan),
            planExpiresAt,
            fundedBy: null,
          }
        : {
            ...shared,
            credits: null,
            planCredits: null,
            planExpiresAt: null,
            fundedBy: { userId: payer.id, name: payer.name },
          },
    );
  });
}
