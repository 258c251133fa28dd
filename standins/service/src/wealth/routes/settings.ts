import { SUPERCLASSES } from '@orvelle/wealth/vocab/superclasses.ts';
import type { WealthSettings, WealthSettingsPatch } from '@orvelle/wealth/wire/settings.ts';
import { type Context, Hono } from 'hono';
import { z } from 'zod';
import { readJson } from '../../read-request.ts';
import { invalid } from '../../refusal.ts';
import type { ServiceEnv } from '../../request-context.ts';
import { classCadence } from '../ledger/freshness.ts';
import { currency, periodDays } from './fields.ts';
import { demandSettingsOwner, type Ledger } from './ledger-access.ts';

const patchBody: z.ZodType<WealthSettingsPatch> = z.strictObject({
  org: z
    .strictObject({
      baseCurrency: currency,
      country: z
        .string()
        .regex(/^[A-Z]{2}$/)
        .nullable(),
      membersUseAiCredits: z.boolean(),
      analyticsOptOut: z.boolean(),
      cadenceOverride: z.strictObject({ superclass: z.enum(SUPERCLASSES), days: periodDays }),
    })
    .partial()
    .optional(),
  user: z
    .strictObject({ birthYear: z.int().min(1900).nullable(), analyticsOptOut: z.boolean() })
    .partial()
    .optional(),
});

export function settingsRoutes({ store, clock, bookOf, write }: Ledger) {
  function settingsOf(c: Context<ServiceEnv>): WealthSettings {
    const { workspace, memberships, reader } = c.var;
    const book = bookOf(c);
    const { baseCurrency, country, membersUseAiCredits, analyticsOptOut } = book;
    const cadences = SUPERCLASSES.map((superclass) => [superclass, classCadence(book, superclass)]);
    return {
      org: { organizationId: workspace.id, baseCurrency, country, membersUseAiCredits, analyticsOptOut },
      user: store.choices(reader.id),
      workspace: {
        isPersonal: workspace.isPersonal,
        role: workspace.role,
        memberships: memberships.map(({ id, role }) => ({ organizationId: id, role })),
      },
      cadenceDefaults: Object.fromEntries(cadences),
    };
  }

  return new Hono<ServiceEnv>()
    .get('/settings', (c) => c.json(settingsOf(c)))
    .patch('/settings', async (c) => {
      const { org, user = {} } = await readJson(c, patchBody);
      if ((user.birthYear ?? 0) > clock.now().getUTCFullYear()) throw invalid('That year is in the future.');
      // A reader's own choices are no part of the books, so a viewer may make them too.
      if (!org) store.changeChoices(c.var.reader.id, user);
      else
        write(c, undefined, (workspaceId) => {
          demandSettingsOwner(c.var.workspace);
          const { cadenceOverride: override, ...change } = org;
          const classCadences = {
            ...bookOf(c).classCadences,
            ...(override && { [override.superclass]: override.days }),
          };
          store.changeSetup(workspaceId, { ...change, classCadences });
          store.changeChoices(c.var.reader.id, user);
          return {};
        });
      return c.json(settingsOf(c));
    });
}
