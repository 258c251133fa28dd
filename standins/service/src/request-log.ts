import { createMiddleware } from 'hono/factory';

/** One line a request. No query, headers or bodies: codes and tokens travel there. */
export const requestLog = (log: (line: string) => void) =>
  createMiddleware(async (c, next) => {
    const start = performance.now();
    await next();
    // Still percent-encoded, so that a path can't write lines of its own.
    const path = new URL(c.req.url).pathname.replace(/(?<=\/reset-password\/).+/, '…');
    log(`${c.req.method} ${path} ${c.res.status} ${Math.round(performance.now() - start)} ms`);
  });
