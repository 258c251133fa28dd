import type { Page } from 'playwright-core';
import { request } from 'undici';
import type { Benchmark } from './benchmark.ts';

const CALLS = 500;

/** A call that the host refuses at once: what is left is the way there and back. */
const measureBridge = (page: Page) =>
  page.evaluate(async (calls) => {
    const { backend } = (window as unknown as { api: { backend: { request(init: null): Promise<unknown> } } })
      .api;
    const start = performance.now();
    for (let call = 0; call < calls; call++) await backend.request(null);
    return (performance.now() - start) / calls;
  }, CALLS);

async function measureHttp(origin: string) {
  const start = performance.now();
  for (let call = 0; call < CALLS; call++) await (await request(origin)).body.dump();
  return (performance.now() - start) / CALLS;
}

export const bridgeBenchmark = (page: Page, origin: string): Benchmark => ({
  name: 'Bridge round trip',
  runs: 5,
  subject: { name: 'from the page to the host and back', measureMs: () => measureBridge(page) },
  reference: { name: 'a bare HTTP request over loopback', measureMs: () => measureHttp(origin) },
});
