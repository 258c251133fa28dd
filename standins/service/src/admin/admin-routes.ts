import { Hono } from 'hono';
import type { ServiceEnv } from '../request-context.ts';
import type { AdminDeps } from './admin-deps.ts';
import { billingLogRoutes } from './billing-log-routes.ts';

/** The operators' console. `requireOperator` stands before all of it. */
export function adminRoutes(deps: AdminDeps) {
  const routes = new Hono<ServiceEnv>();
  routes.route('/billing-logs', billingLogRoutes(deps));
  return routes;
}
