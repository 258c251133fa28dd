import type { Page } from 'playwright-core';
import { beforeAll, describe, expect, it, onTestFinished } from 'vitest';
import { panelButton } from '../agents/panel.ts';
import { routeOf } from '../harness/controls.ts';
import { launchSignedIn, type SignedIn } from '../harness/launch-signed-in.ts';
import { FIRST_WINDOW, lookAt, lookAtOnce, SMALLEST_WINDOW } from '../harness/look.ts';
import { isForOperators, openRoute, SCREEN_ROUTES } from '../harness/routes.ts';
import { sidebarOf } from '../shell/frame.ts';

/** By how much the window, or a region that scrolls only up and down, holds more than its width. */
const sidewaysOverflow = (page: Page) =>
  page
    .locator('html, main, [data-slot=scroll-area-viewport], [data-slot=page-content]')
    .evaluateAll((boxes) => Math.max(...boxes.map((box) => box.scrollWidth - box.clientWidth)));

/** Since the last call, or since the start. React writes what an error boundary catches to the console. */
async function takeErrors(page: Page) {
  const errors = [
    ...(await page.pageErrors()).map(({ stack }) => stack),
    ...(await page.consoleMessages()).filter((line) => line.type() === 'error').map((line) => line.text()),
  ];
  await Promise.all([page.clearPageErrors(), page.clearConsoleMessages()]);
  return errors;
}

describe.each([
  { role: 'owner', person: 'nora' },
  { role: 'viewer', person: 'maja' },
  { role: 'operator', person: 'olga' },
] as const)('as $role', ({ role, person }) => {
  let app: SignedIn;

  beforeAll(async () => {
    app = await launchSignedIn(person);
    await sidebarOf(app.page).waitFor();
    return app.close;
  });

  async function addressOf(route: string) {
    if (route === '/notifications/$id') {
      await app.control.order('notify', { person, title: 'A statement is ready', message: 'For November.' });
      const { body } = await app.client.get<{ items: { id: string }[] }>('/notifications');
      return `/notifications/${body.items[0]!.id}`;
    }
    // The operator's own book is empty, so this is a holding that is not there.
    return route.replace('$id', 'world-fund');
  }

  it.each(SCREEN_ROUTES)('%s opens without a fault', async (route) => {
    const { page } = app;
    const address = await addressOf(route);
    const picture = `routes/${role}/${route.slice(1).replaceAll(/\W+/g, '-')}`;
    await page.setViewportSize(FIRST_WINDOW);
    await openRoute(page, address);
    // It is only a door to the side panel, which would stay open beside every later page.
    const isDoor = route === '/terminal';
    if (isDoor) onTestFinished(() => panelButton(page, 'Close chat').click());

    if (isForOperators(route) && role !== 'operator') {
      await expect.poll(() => routeOf(page)).toBe('/dashboard');
    } else {
      expect(await routeOf(page)).toBe(isDoor ? '/dashboard' : address);
      await lookAt(page, picture);
      expect.soft(await sidewaysOverflow(page), 'overflow').toBe(0);
      await page.setViewportSize(SMALLEST_WINDOW);
      await lookAtOnce(page, `${picture}-small`);
      expect.soft(await sidewaysOverflow(page), 'overflow in the smallest window').toBe(0);
    }
    expect.soft(await page.getByText(/Something went wrong|could not load/i).allInnerTexts()).toEqual([]);
    expect(await takeErrors(page)).toEqual([]);
  });
});
