import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { getRequestListener } from '@hono/node-server';
import { Hono } from 'hono';
import { createAuth } from './auth/auth.ts';
import { authRoutes } from './auth/auth-routes.ts';
import { deviceApproval } from './auth/device-approval.ts';
import { seedPeople } from './auth/seed-people.ts';
import { createClock } from './clock.ts';
import { openDatabase } from './database.ts';
import { firstLook } from './first-look.ts';
import { limitBody, refuseNullOrigin, requireReader } from './guards.ts';
import { createLive } from './live/live.ts';
import { answerError } from './refusal.ts';
import { wealthRoutes } from './wealth/routes.ts';
import { seedBooks } from './wealth/seed-books.ts';

export interface ServiceOptions {
  /** A free one when left out. */
  port?: number;
  /** Where the database is kept; in memory when left out. */
  file?: string;
  /** Where the clock starts, and so the day on which the seeded history ends. */
  now?: Date | string;
  /** How many holdings the large book is seeded with. None when left out, for a quick start. */
  largeBookSize?: number;
  /** How long a device waits between two questions for its token. */
  pollIntervalSeconds?: number;
}

export type Service = Awaited<ReturnType<typeof startService>>;

/** Starts the hosted service's stand-in on this machine. */
export async function startService(options: ServiceOptions = {}) {
  const { port = 0, largeBookSize = 0, pollIntervalSeconds = 1 } = options;
  // The port comes first, because the authentication server needs its own address. Early requests wait.
  const ready = Promise.withResolvers<Pick<Hono, 'fetch'>>();
  const server = createServer(
    getRequestListener(async (request, bindings) => (await ready.promise).fetch(request, bindings)),
  );
  await once(server.listen(port, '127.0.0.1'), 'listening');
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  const database = openDatabase(options.file);
  const deps = { database, clock: createClock(options.now), live: createLive(database) };
  const auth = await createAuth(deps, { origin, pollIntervalSeconds });
  database.seedOnce(() => {
    seedPeople(deps);
    seedBooks(deps, { largeBookSize });
  });

  ready.resolve(
    new Hono()
      .onError(answerError)
      .use(refuseNullOrigin, limitBody)
      .route('/', firstLook(deps.clock))
      .route('/device', deviceApproval(deps))
      .route('/api/auth', authRoutes(auth))
      .use('/api/*', requireReader(auth, deps))
      .route('/api/wealth', wealthRoutes(deps)),
  );

  return {
    origin,
    ...deps,
    async close() {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      if (database.sqlite.isOpen) database.sqlite.close();
    },
  };
}
