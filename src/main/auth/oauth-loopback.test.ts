import { Agent, request } from 'undici';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { createOAuthLoopback } from './oauth-loopback.ts';

const COPY = { title: '<b>Done</b> & "dusted"', description: "That's all" };

afterEach(() => vi.useRealTimers());

function setUp() {
  const routes: string[] = [];
  const loopback = createOAuthLoopback({ deliver: (route) => routes.push(route), screenPath: '/screen' });
  onTestFinished(loopback.close);
  return { loopback, routes };
}

async function visit(port: number, path: string, options = {}) {
  const dispatcher = new Agent({ pipelining: 0 });
  const { statusCode, headers, body } = await request(`http://127.0.0.1:${port}${path}`, {
    dispatcher,
    ...options,
  });
  return { status: statusCode, headers, text: await body.text() };
}

it('turns every other request away, hands the awaited one on without its nonce, and closes', async () => {
  const { loopback, routes } = setUp();
  const { port, nonce } = await loopback.open(COPY);
  const good = `/done?nonce=${nonce}&redirect=%2Fa%3Fb&other=1&complete=c&complete=d`;
  for (const [path, options] of [
    [good, { method: 'POST' }],
    [good, { headers: { host: `localhost:${port}` } }],
    [good.replace('/done', '/done/')],
    [good.replace(nonce, `${nonce.slice(1)}x`)],
    [good.replace(nonce, 'ä'.repeat(36))],
    ['/done?complete=c'],
    [`/done?nonce=${nonce}&connect=c`],
    ['//['],
  ] as const) {
    expect(await visit(port, path, options), path).toMatchObject({ status: 404, text: 'Not found' });
  }
  expect(routes).toEqual([]);

  const { status, headers, text } = await visit(port, good);
  expect([status, headers['referrer-policy']]).toEqual([200, 'no-referrer']);
  expect(text).toContain('<h1>&lt;b&gt;Done&lt;/b&gt; &amp; &quot;dusted&quot;</h1>');
  expect(text).not.toContain('<b>');
  await visit(port, good).catch(() => {});
  expect(routes).toEqual(['/screen?complete=c&redirect=%2Fa%3Fb']);
  await vi.waitFor(() => expect(visit(port, '/')).rejects.toThrow(), 30_000);
});

it.each([
  ['complete=c', 'Done'],
  ['oauth=connected', 'Done'],
  ['oauth=error', 'Not done'],
])('heads the page for %s with "%s"', async (query, heading) => {
  const copy = { title: 'Done', description: '', failure: 'Not done' };
  const { port, nonce } = await setUp().loopback.open(copy);
  expect((await visit(port, `/done?nonce=${nonce}&${query}`)).text).toContain(`<h1>${heading}</h1>`);
});

it('keeps only the last of two listeners that were opened at once', async () => {
  const { loopback } = setUp();
  const [first, second] = await Promise.all([loopback.open(COPY), loopback.open(COPY)]);
  await expect(visit(first.port, '/')).rejects.toThrow();
  expect((await visit(second.port, '/')).status).toBe(404);
});

it('closes by itself after ten minutes', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const { port } = await setUp().loopback.open(COPY);
  vi.advanceTimersByTime(600_000);
  vi.useRealTimers();
  await expect(visit(port, '/')).rejects.toThrow();
});
