import { Hono } from 'hono';
import type { ServiceEnv } from '../request-context.ts';
import type { AdminDeps } from './admin-deps.ts';
import { announcementRoutes } from './announcement-routes.ts';
import { adminApiKeyRoutes } from './api-key-routes.ts';
import { auditLogRoutes } from './audit-log-routes.ts';
import { billingLogRoutes } from './billing-log-routes.ts';
import { adminEmailRoutes } from './email-routes.ts';
import { feedbackInboxRoutes } from './feedback-inbox-routes.ts';
import { financeRoutes } from './finance/finance-routes.ts';
import { organizationRoutes } from './organization-routes.ts';
import { userRoutes } from './user-routes.ts';

/** The operators' console. `requireOperator` stands before all of it. */
export function adminRoutes(deps: AdminDeps) {
  const routes = new Hono<ServiceEnv>();
  routes.route('/', financeRoutes(deps));
  routes.route('/users', userRoutes(deps));
  routes.route('/organizations', organizationRoutes(deps));
  routes.route('/api-keys', adminApiKeyRoutes(deps));
  routes.route('/audit-logs', auditLogRoutes(deps));
  routes.route('/billing-logs', billingLogRoutes(deps));
  routes.route('/announcements', announcementRoutes(deps));
  routes.route('/feedback', feedbackInboxRoutes(deps));
  routes.route('/', adminEmailRoutes(deps));
  return routes;
}
