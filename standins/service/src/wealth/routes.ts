import { Hono } from 'hono';
import type { ServiceEnv } from '../request-context.ts';
import { type BankNeeds, dashboardRoutes } from './routes/dashboard.ts';
import { holdingWriteRoutes } from './routes/holding-writes.ts';
import { holdingRoutes } from './routes/holdings.ts';
import type { Ledger } from './routes/ledger-access.ts';
import { settingsRoutes } from './routes/settings.ts';
import { setupRoutes } from './routes/setup.ts';

/** Mounted at /api/wealth, behind the guards. */
export function wealthRoutes(ledger: Ledger, bankNeeds: BankNeeds) {
  return new Hono<ServiceEnv>()
    .route('/', dashboardRoutes(ledger, bankNeeds))
    .route('/', holdingRoutes(ledger))
    .route('/', holdingWriteRoutes(ledger))
    .route('/', setupRoutes(ledger))
    .route('/', settingsRoutes(ledger));
}
