import type { AddressInfo } from 'node:net';
import { serve } from '@hono/node-server';
import { Hono } from 'hono';
import { openBooks } from './books.ts';

const today = () => new Date().toISOString().slice(0, 10);

/** Starts the hosted service's stand-in on this machine. Without a port it takes a free one. */
export async function startService({ file, port = 0 }: { file?: string; port?: number } = {}) {
  const books = openBooks(file);
  const app = new Hono().basePath('/api').get('/wealth/portfolio', (context) =>
    context.json({
      asOf: today(),
      today: today(),
      baseCurrency: 'EUR',
      netWorth: { base: books.netWorth() },
    }),
  );

  const server = serve({ fetch: app.fetch, hostname: '127.0.0.1', port });
  await new Promise((resolve, reject) => server.once('listening', resolve).once('error', reject));
  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async close() {
      if ('closeAllConnections' in server) server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      books.close();
    },
  };
}
