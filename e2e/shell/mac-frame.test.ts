import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { button, signOut, start } from '../harness/controls.ts';
import { lookAtBothSizes, SMALLEST_WINDOW } from '../harness/look.ts';
import { sidebarOf } from './frame.ts';

const BAR_HEIGHT = 40;

const topOf = async (element: Locator) => (await element.boundingBox())?.y;

it('starts everything below the title bar on macOS, and gives its room back in full screen', async () => {
  const { page, act } = await start('nora', { env: { STANDIN_PLATFORM: 'darwin' } });
  const tops = () => Promise.all([sidebarOf(page), page.getByRole('main')].map(topOf));
  await page.locator('[data-slot="net-worth"]').first().waitFor();
  await sidebarOf(page).getByText('⌘K').waitFor();
  expect(await tops()).toEqual([BAR_HEIGHT, BAR_HEIGHT]);
  expect(await page.evaluate(() => document.documentElement.scrollHeight - innerHeight)).toBe(0);

  act('tray', ['Open Orvelle']);
  act('menu', ['View', 'Toggle Full Screen']);
  await expect.poll(tops).toEqual([0, 0]);
  act('menu', ['View', 'Toggle Full Screen']);
  await expect.poll(tops).toEqual([BAR_HEIGHT, BAR_HEIGHT]);
  await page.setViewportSize(SMALLEST_WINDOW);
  const entries = sidebarOf(page).locator('[data-slot=sidebar-content]');
  expect(await entries.evaluate((list) => list.scrollHeight - list.clientHeight)).toBe(0);
  await lookAtBothSizes(page, 'shell/mac');

  await button(page, 'Lindqvist household').waitFor();
  await signOut(page, 'Nora Lindqvist');
  expect(await topOf(page.getByRole('main'))).toBe(BAR_HEIGHT);
});
