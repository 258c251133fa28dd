import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { button, start } from '../harness/controls.ts';
import { SMALLEST_WINDOW } from '../harness/look.ts';
import { openRoute } from '../harness/routes.ts';
import { sidebarOf } from './frame.ts';

const viewOf = (page: Page) => page.locator('main [data-slot=scroll-area-viewport]').first();
const topOf = (page: Page) => viewOf(page).evaluate((view) => view.scrollTop);
const hasFrame = (page: Page) =>
  viewOf(page).evaluate((view) => getComputedStyle(view).outlineStyle !== 'none');

/** Resolves once the next scroll has ended. Chromium drops a key that comes in the last moment of a scroll. */
const nextScroll = (page: Page) =>
  viewOf(page).evaluateHandle((view) => ({
    end: new Promise<void>((resolve) => view.addEventListener('scrollend', () => resolve(), { once: true })),
  }));

async function scrollsAtKeys(page: Page) {
  const { end, height } = await viewOf(page).evaluate((view) => ({
    end: view.scrollHeight - view.clientHeight,
    height: view.clientHeight,
  }));
  for (const [key, top] of [
    ['End', end],
    ['Home', 0],
    ['PageDown', height * 0.875],
    ['Shift+Space', 0],
    ['Space', height * 0.875],
    ['ArrowDown', height * 0.875 + 40],
    ['Home', 0],
  ] as const) {
    const scroll = await nextScroll(page);
    await page.keyboard.press(key);
    await expect.poll(async () => Math.abs((await topOf(page)) - top), { message: key }).toBeLessThan(2);
    await scroll.evaluate(({ end }) => end);
  }
}

it('scrolls at the keys from the start on, and frames the page only for who came by keyboard', async () => {
  const { page } = await start();
  await page.setViewportSize(SMALLEST_WINDOW);
  await openRoute(page, '/holdings');
  await scrollsAtKeys(page);

  await sidebarOf(page).getByRole('link', { name: 'Holdings' }).click();
  await scrollsAtKeys(page);

  await page.getByRole('heading', { name: 'Assets' }).click();
  await page.keyboard.press('End');
  await expect.poll(() => topOf(page)).toBeGreaterThan(0);
  expect(await hasFrame(page)).toBe(false);

  await page.keyboard.press('Control+k');
  await page.getByRole('dialog').waitFor();
  await page.keyboard.press('Escape');
  await viewOf(page).and(page.locator(':focus')).waitFor();
  expect(await hasFrame(page)).toBe(false);

  await page.keyboard.press('Tab');
  await page.keyboard.press('Shift+Tab');
  expect(await hasFrame(page)).toBe(true);
});

it('scrolls at the keys after a page was chosen in the sidebar that covers a narrow window, not under it', async () => {
  const { page } = await start();
  await page.setViewportSize({ width: 700, height: 450 });
  await openRoute(page, '/dashboard');
  await button(page, 'Toggle Sidebar').click();
  const sheet = page.getByRole('dialog', { name: 'Sidebar' });
  await sheet.getByRole('link', { name: 'Holdings' }).focus();
  await page.keyboard.press('End');
  await expect.poll(() => sheet.evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(0);
  expect(await topOf(page)).toBe(0);

  await page.keyboard.press('Enter');
  await sheet.waitFor({ state: 'detached' });
  await page.getByRole('heading', { name: 'Assets' }).waitFor();
  await page.keyboard.press('End');
  await expect.poll(() => topOf(page)).toBeGreaterThan(0);
});

it('leaves the keys to a menu that is open over the page', async () => {
  const { page } = await start();
  await page.setViewportSize(SMALLEST_WINDOW);
  await openRoute(page, '/holdings');
  await sidebarOf(page).getByRole('button', { name: 'Nora Lindqvist' }).click();
  await page.getByRole('menu').waitFor();
  for (const key of ['ArrowDown', 'End']) await page.keyboard.press(key);
  await page.waitForTimeout(300);
  expect(await topOf(page)).toBe(0);
});
