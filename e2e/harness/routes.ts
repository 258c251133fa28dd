import type { Page } from 'playwright-core';
import { type RouteEntry, redirectOf, routeTable, thisBuild } from '../../src/renderer/route-table.ts';

const entries: readonly RouteEntry[] = routeTable(thisBuild);

/** Every path that shows a screen in the shipped build. `$id` stands for a holding's or a notification's. */
export const SCREEN_ROUTES = entries
  .filter((entry) => entry.inBuild !== false && !redirectOf(entry, {}, thisBuild))
  .map(({ path }) => path);

export const isForOperators = (route: string) => route.startsWith('/admin');

/** Within the page, and by way of one that is not there, so that no screen is mistaken for the one before it. */
export async function openRoute(page: Page, address: string) {
  const notFound = page.locator('h1', { hasText: 'There is no such page' });
  const go = (to: string) => page.evaluate((hash) => void location.replace(`#${hash}`), to);
  await go('/nowhere');
  await notFound.waitFor();
  await go(address);
  await notFound.waitFor({ state: 'detached' });
  await untilLoaded(page);
}

/** What has arrived may ask for more, so the page must stay without a placeholder for a few frames. */
function untilLoaded(page: Page) {
  return page.waitForFunction(
    (calm) => {
      const screen = document.querySelector('main');
      const isWaiting =
        !screen?.textContent ||
        screen.querySelector('[aria-busy=true], [data-slot=skeleton], [data-slot=spinner]');
      calm.frames = isWaiting ? 0 : calm.frames + 1;
      return calm.frames > 5;
    },
    { frames: 0 },
  );
}
