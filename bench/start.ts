import type { Page } from 'playwright-core';
import { launch } from '../e2e/launch.ts';
import type { Benchmark } from './benchmark.ts';

/** From the start of the process to the moment when the page's largest content was on screen. */
async function measureStart(options: Parameters<typeof launch>[0]) {
  const application = await launch(options);
  await application.page.locator('[aria-label="Loading"]').waitFor({ state: 'hidden' });
  const drawnAt = await largestPaint(application.page);
  await application.close();
  return drawnAt - application.startedAt;
}

const largestPaint = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        new PerformanceObserver((list) =>
          resolve(performance.timeOrigin + list.getEntries().at(-1)!.startTime),
        ).observe({ type: 'largest-contentful-paint', buffered: true });
      }),
  );

export const startBenchmark = (apiUrl: string): Benchmark => ({
  name: 'First drawn screen',
  target: 1.5,
  runs: 7,
  subject: { name: 'the application, its figures drawn', measureMs: () => measureStart({ apiUrl }) },
  reference: {
    name: 'an empty page in the same shell',
    measureMs: () => measureStart({ main: 'bench/empty-app/main.cjs', document: 'empty.html' }),
  },
});
