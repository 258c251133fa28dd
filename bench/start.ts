import type { Page } from 'playwright-core';
import { launch } from '../e2e/launch.ts';
import type { Stage } from '../e2e/launch-signed-in.ts';
import type { Benchmark } from './benchmark.ts';

const NET_WORTH = '[data-slot="net-worth"]';

/** From the start of the process to the moment when the page's largest content was on screen. */
async function measureStart(options: Parameters<typeof launch>[0], drawn?: string) {
  const application = await launch(options);
  if (drawn) await application.page.locator(drawn).first().waitFor();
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

export const startBenchmark = ({ apiUrl, dataFolder }: Stage): Benchmark => ({
  name: 'First drawn screen',
  target: 1.5,
  runs: 7,
  subject: {
    name: 'the application, signed in, its figures drawn',
    measureMs: () => measureStart({ apiUrl, dataFolder }, NET_WORTH),
  },
  reference: {
    name: 'an empty page in the same shell',
    measureMs: () => measureStart({ main: 'bench/empty-app/main.cjs', document: 'empty.html' }),
  },
});
