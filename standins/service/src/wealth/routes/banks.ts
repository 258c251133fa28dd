import type { BanksOverview } from '@orvelle/wealth/wire/banks.ts';
import { Hono } from 'hono';
import type { ServiceEnv } from '../../request-context.ts';

/** No bank stands behind this service: a reader could bring an application of their own, and has none. */
const OVERVIEW: BanksOverview = {
  connections: [],
  countries: [],
  defaultCountry: null,
  credits: { enoughForOneAccount: true },
  ownApp: { available: true, app: null, redirectUrl: '' },
};

export const bankRoutes = () => new Hono<ServiceEnv>().get('/banks', (c) => c.json(OVERVIEW));
