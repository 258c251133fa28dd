import type { Page } from 'playwright-core';
import { afterEach, beforeAll, describe, expect, it } from 'vitest';
import { panelButton } from '../agents/panel.ts';
import { write } from '../dashboard/dashboard-page.ts';
import { button, routeOf } from '../harness/controls.ts';
import { launchSignedIn, type SignedIn } from '../harness/launch-signed-in.ts';
import { FIRST_WINDOW, lookAt, lookAtOnce, SMALLEST_WINDOW, settled } from '../harness/look.ts';
import { isForOperators, openRoute, SCREEN_ROUTES } from '../harness/routes.ts';
import { sidebarOf } from '../shell/frame.ts';

/** This route has no screen of its own. It opens the side panel beside the dashboard. */
const TERMINAL = '/terminal';

/**
 * What is wrong with the layout. A page may scroll only up and down and the window not at all, the button of the
 * side panel may cover nothing, and an amount stands on one line.
 */
const layoutFaults = (page: Page) =>
  page.evaluate(() => {
    const brokenAmounts: string[] = [];
    const texts = document.createTreeWalker(document.querySelector('main')!, NodeFilter.SHOW_TEXT);
    for (let text = texts.nextNode(); text; text = texts.nextNode()) {
      for (const amount of text.textContent!.matchAll(/(?:[A-Z]{3}\u00a0|\p{Sc})\d[\d,.]*\d/gu)) {
        const range = document.createRange();
        range.setStart(text, amount.index);
        range.setEnd(text, amount.index + amount[0].length);
        const lines = new Set([...range.getClientRects()].map(({ bottom }) => Math.round(bottom)));
        if (lines.size > 1) brokenAmounts.push(`"${amount[0]}" is broken over two lines`);
      }
    }
    const root = document.documentElement;
    const regions = document.querySelectorAll<HTMLElement>(
      'html, main, [data-slot=scroll-area-viewport], [data-slot=page-content]',
    );
    const floating = document.querySelector('[data-floats-over-page]')?.getBoundingClientRect();
    const covered = floating ? document.elementsFromPoint(floating.x + 16, floating.bottom - 2) : [];
    return [
      ...[...regions]
        .filter((box) => box.scrollWidth > box.clientWidth)
        .map((box) => `${box.dataset.slot ?? box.localName} overflows sideways`),
      ...(root.scrollHeight > root.clientHeight ? ['the window scrolls'] : []),
      ...covered
        .filter((part) => part.matches('[data-slot=page-content] :is(a, button, input, [data-slot=card])'))
        .map((part) => `the panel's button covers "${part.textContent}"`),
      ...brokenAmounts,
    ];
  });

/**
 * The errors since the last call, or since the start. Errors that a React boundary has caught are among them,
 * since React writes them to the console.
 */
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
    if (route === '/holdings/$id') {
      // The operator's book stays empty up to here, so that the routes before this one show their empty
      // states.
      if (role !== 'operator') return '/holdings/world-fund';
      const { holdingId } = await write(app.client, '/wealth/holdings', {
        type: 'car',
        name: 'Van',
        value: '9000',
      });
      return `/holdings/${holdingId}`;
    }
    if (route === '/notifications/$id') {
      await app.control.order('notify', { person, title: 'A statement is ready', message: 'For November.' });
      const { body } = await app.client.get<{ items: { id: string }[] }>('/notifications');
      return `/notifications/${body.items[0]!.id}`;
    }
    return route;
  }

  async function look(route: string) {
    const { page } = app;
    const picture = `routes/${role}/${route.slice(1).replaceAll(/\W+/g, '-')}`;
    // A chart takes its new size a moment after its box, so this waits.
    const fits = (message: string) => expect.poll(() => layoutFaults(page), { message }).toEqual([]);
    await lookAt(page, picture);
    await fits('in the first window');

    await page.setViewportSize(SMALLEST_WINDOW);
    await lookAtOnce(page, `${picture}-small`);
    await fits('in the smallest window');

    // The chat's own page has no side panel.
    if (route === '/chat') return;
    if (route !== TERMINAL) await button(page, 'Open panel').click();
    await settled(page);
    await fits('beside the panel');
  }

  afterEach(async () => {
    const close = panelButton(app.page, 'Close chat');
    if (await close.isVisible()) await close.click();
  });

  it.each(SCREEN_ROUTES)('%s opens without a fault', async (route) => {
    const { page } = app;
    const address = await addressOf(route);
    const isRefused = isForOperators(route) && role !== 'operator';
    await page.setViewportSize(FIRST_WINDOW);
    await openRoute(page, address);

    await expect.poll(() => routeOf(page)).toBe(isRefused || route === TERMINAL ? '/dashboard' : address);
    if (!isRefused) await look(route);
    expect
      .soft(await page.getByText(/Something went wrong|could not (be )?load/i).allInnerTexts())
      .toEqual([]);
    expect(await takeErrors(page)).toEqual([]);
  });
});
