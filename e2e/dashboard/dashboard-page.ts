import type { TestClient } from '@orvelle/service-standin/test-client.ts';
import type { PortfolioSummary } from '@orvelle/wealth/wire/dashboard.ts';
import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';

/**
 * The day of these tests. The service makes up its books for the day on which it starts. At this hour it is the
 * same day from Hawaii to New Zealand, so the tests pass on a device in either.
 */
export const NOW = new Date('2026-12-26T10:00:00Z');

/** An amount as the screen must show it, written without the application's own formatters. */
export const euros = (amount?: string | null) =>
  new Intl.NumberFormat('en', { style: 'currency', currency: 'EUR', roundingMode: 'halfEven' }).format(
    amount as Intl.StringNumericLiteral,
  );

export const hero = (page: Page) => page.locator('[data-slot="net-worth"]');
export const curve = (page: Page) => page.locator('.recharts-area-curve');

export const rowOf = (list: Locator, text: string) => list.getByRole('listitem').filter({ hasText: text });

export const portfolioOf = async (client: TestClient) =>
  (await client.get<PortfolioSummary>('/wealth/portfolio')).body;

/** Waits until the page shows the net worth that the service gives at present. */
export async function showsNetWorthOf(page: Page, client: TestClient) {
  const { netWorth } = await portfolioOf(client);
  await expect.poll(() => hero(page).textContent()).toBe(euros(netWorth.base));
}

export async function write(client: TestClient, path: string, body: object) {
  const answer = await client.post<{ holdingId: string }>(path, {
    idempotencyKey: crypto.randomUUID(),
    ...body,
  });
  expect(answer.status, JSON.stringify(answer.body)).toBeLessThan(300);
  return answer.body;
}

export const recordValue = (client: TestClient, holdingId: string, amount: string) =>
  write(client, `/wealth/holdings/${holdingId}/events`, { action: 'valuation', amount });

/**
 * Watches how far things on the page are pushed about from now on. The returned function gives the browser's
 * score.
 */
export async function watchLayoutShift(page: Page) {
  const total = await page.evaluateHandle(() => {
    const sum = { score: 0 };
    new PerformanceObserver((list) => {
      for (const shift of list.getEntries()) sum.score += shift.toJSON().value;
    }).observe({ type: 'layout-shift' });
    return sum;
  });
  return () => total.evaluate(({ score }) => score);
}

/** How many pixels of the page are cut off at its right edge. */
export const overhang = (page: Page) =>
  page
    .locator('[data-slot="page-content"]')
    .evaluate(({ scrollWidth, clientWidth }) => scrollWidth - clientWidth);
