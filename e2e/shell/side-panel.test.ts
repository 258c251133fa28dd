import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { button, start } from '../harness/controls.ts';
import { FIRST_WINDOW, SMALLEST_WINDOW, settled } from '../harness/look.ts';
import { openRoute } from '../harness/routes.ts';
import { sidebarOf } from './frame.ts';

it('its button leaves its corner with the page that is scrolled, and the keyboard finds it there', async () => {
  const { page } = await start();
  await openRoute(page, '/holdings');
  const opener = button(page, 'Open panel');
  const top = async () => (await opener.boundingBox())!.y;
  const scrollTo = (y: number) =>
    page
      .locator('main [data-slot=scroll-area-viewport]')
      .first()
      .evaluate((area, to) => area.scrollTo(0, to), y);
  const place = await top();

  await scrollTo(300);
  await expect.poll(async () => (await top()) + 32).toBeLessThan(0);
  await page.keyboard.press('Tab');
  await opener.focus();
  await expect.poll(top).toBe(place);

  await page.mouse.move(640, 400);
  await page.mouse.wheel(0, 100);
  await expect.poll(async () => (await top()) + 32).toBeLessThan(0);

  await scrollTo(0);
  await expect.poll(top).toBe(place);
});

async function sidebarWidth(page: Page) {
  await settled(page);
  return Math.ceil((await sidebarOf(page).boundingBox())!.width) + 1;
}

it('folds the sidebar where both have no room, until it is closed', async () => {
  const { page } = await start();
  await page.setViewportSize(SMALLEST_WINDOW);
  const width = () => sidebarWidth(page);
  expect(await width()).toBe(256);
  await button(page, 'Open panel').click();
  expect(await width()).toBe(48);
  await page.keyboard.press('Control+b');
  expect(await width()).toBe(256);

  await button(page, 'Close chat').click();
  await button(page, 'Open panel').click();
  expect(await width()).toBe(48);
  await button(page, 'Close chat').click();
  expect(await width()).toBe(256);
});

it('folds the sidebar by the room that is left for the page, also while it is dragged wider', async () => {
  const { page } = await start();
  await page.setViewportSize(FIRST_WINDOW);
  await button(page, 'Open panel').click();
  expect(await sidebarWidth(page)).toBe(256);

  const edge = page.getByRole('separator', { name: 'Resize chat' });
  const dragTo = async (x: number) => {
    const { x: from } = (await edge.boundingBox())!;
    await page.mouse.move(from + 3, 400);
    await page.mouse.down();
    await page.mouse.move(x, 400, { steps: 3 });
    await page.mouse.up();
  };
  await dragTo(600);
  expect(await sidebarWidth(page)).toBe(48);
  await dragTo(860);
  expect(await sidebarWidth(page)).toBe(256);

  // The first window at a zoom of 125 %.
  await page.setViewportSize({ width: 1024, height: 656 });
  expect(await sidebarWidth(page)).toBe(48);
});
