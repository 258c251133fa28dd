import { Hono } from 'hono';
import type { Deps, ServiceEnv } from '../request-context.ts';

/** Mounted at /api/wealth, behind the guards. */
export function wealthRoutes(_deps: Deps) {
  return new Hono<ServiceEnv>();
}
