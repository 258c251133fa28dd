import { Hono } from 'hono';
import type { Deps, ServiceEnv } from '../request-context.ts';
import type { ProductTools } from './product-tools.ts';

const WIDGET_LINKS = {
  list_organization_members: 'organization',
  wealth_portfolio: 'net-worth',
  wealth_history: 'net-worth',
  wealth_record: 'change-preview',
  wealth_upsert: 'change-preview',
  wealth_incomplete: 'needs-update',
  wealth_spending: 'spending',
  wealth_get: 'holding',
  list_received_invitations: 'invitations',
};

export function toolRoutes(_deps: Deps, tools: ProductTools) {
  const links = Object.fromEntries(Object.entries(WIDGET_LINKS).filter(([name]) => tools.has(name)));
  return new Hono<ServiceEnv>().get('/widgets/links', (c) => c.json({ links }));
}
