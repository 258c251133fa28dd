import type { PersonId } from '@orvelle/service-standin/people.ts';
import type { Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import { launchSignedIn } from '../harness/launch-signed-in.ts';
import { lookAt, lookAtBothSizes, settled, takePicture } from '../harness/look.ts';
import { listOf } from './list.ts';

async function openAs(person: PersonId, options?: Parameters<typeof launchSignedIn>[1]) {
  const app = await launchSignedIn(person, options);
  onTestFinished(() => app.close());
  const list = listOf(app);
  await list.open();
  return { app, page: app.page, list };
}

const scroller = (page: Page) => page.locator('main [data-slot=scroll-area-viewport]');

const enlargeText = (page: Page) => page.evaluate(() => (document.documentElement.style.fontSize = '200%'));

/** The texts that stick out of their cell, or out of the page. */
async function overflowing(page: Page) {
  await settled(page);
  return page
    .locator('[data-slot=holdings], [data-slot=holdings] :is(td, th)')
    .evaluateAll((boxes) =>
      boxes.filter((box) => box.scrollWidth > box.clientWidth + 4).map((box) => box.textContent),
    );
}

it('shows a viewer the book and nothing that would change it', async () => {
  const { app, page, list } = await openAs('maja');
  app.goTo('/holdings?filter=due&new=1');
  await page.getByText('You can view this workspace.').waitFor();
  await list.lists(['Summer cabin, Öland', 'Gold coins', 'Joint account']);
  await list.agreesWithService();
  expect(await list.rows.getByRole('button').count()).toBe(0);
  expect(await page.getByRole('dialog').count()).toBe(0);
  await lookAtBothSizes(page, 'holdings/read-only');
});

it('grows from an empty book to one of long names and 15 digits, and fits them everywhere', async () => {
  const { app, page, list } = await openAs('emil');
  const add = (name: string, type: string, value: string, currency = 'EUR') =>
    app.client.post('/wealth/holdings', { idempotencyKey: crypto.randomUUID(), name, type, value, currency });
  await page.getByRole('button', { name: 'Add one by hand' }).waitFor();
  await lookAt(page, 'holdings/empty');

  await add('Wallet', 'checking-account', '0.42');
  await list.lists(['Wallet']);
  await lookAt(page, 'holdings/one');

  await add(
    'The old house by the lake '.repeat(5).slice(0, 120),
    'primary-residence',
    '123456789012345',
    'USD',
  );
  await add('W'.repeat(120), 'personal-loan', '987654321098765');
  await add('Dong', 'car', '24000000', 'VND');
  await expect.poll(() => list.rows.count()).toBe(4);
  await list.agreesWithService();
  await lookAtBothSizes(page, 'holdings/extremes');
  expect(await overflowing(page)).toEqual([]);

  await page.setViewportSize({ width: 800, height: 560 });
  expect(await overflowing(page)).toEqual([]);
  await page.setViewportSize({ width: 1280, height: 820 });
  await enlargeText(page);
  expect(await overflowing(page)).toEqual([]);
  await takePicture(page, 'holdings/extremes-enlarged');
});

it('fills a large book in page by page, and keeps only the rows near the view in the page', async () => {
  const { page, list } = await openAs('vera', { largeBookSize: 1200 });
  await list.agreesWithService();
  await page.getByText('Still reading').waitFor({ state: 'detached' });
  await lookAtBothSizes(page, 'holdings/large');

  /** Checks that no spacer is in view, since rows would be missing there. */
  const hasNoHole = () =>
    expect
      .poll(() =>
        page.locator('tr[aria-hidden]').evaluateAll((spacers) =>
          spacers.every((spacer) => {
            const { top, bottom, height } = spacer.getBoundingClientRect();
            return height === 0 || bottom <= 0 || top >= innerHeight;
          }),
        ),
      )
      .toBe(true);
  const scrollTo = (place: number) =>
    scroller(page).evaluate((view, place) => {
      view.scrollTo(0, place * view.scrollHeight);
      return view.scrollHeight;
    }, place);

  const height = await scrollTo(0);
  for (const place of [0.3, 0.31, 0.7, 1, 0]) {
    expect(await scrollTo(place)).toBe(height);
    await hasNoHole();
    expect(await list.rows.count()).toBeLessThan(40);
  }

  const firstGroup = page.locator('th button').first();
  for (const _ of ['fold', 'unfold']) {
    await firstGroup.press('Enter');
    await hasNoHole();
  }

  // Each row has three stops for the Tab key. This goes well past the rows that were there at first.
  for (let stop = 0; stop < 3 * 30 + 2; stop++) {
    await page.keyboard.press('Tab');
    await settled(page);
  }
  const place = await scroller(page).evaluate((view) => view.scrollTop);
  const trigger = page.locator(':focus');
  const shown = /€[\d,]+/.exec(await trigger.innerText())![0];
  await list.type(trigger, `${shown}.25`);
  // The open editor keeps its text while its row is far out of view, above or below.
  for (const far of [0, 0.5]) {
    expect(await scrollTo(far)).toBe(height);
    await hasNoHole();
  }
  await scroller(page).evaluate((view, place) => view.scrollTo(0, place), place);
  await hasNoHole();
  expect(await page.getByRole('dialog').getByRole('textbox').inputValue()).toBe(`${shown}.25`);
  await page.keyboard.press('Enter');
  await list.toast(`Saved as ${shown}.25`);
  // In the evening west of Greenwich, the service's own day is the next one already.
  await list.rows
    .filter({ has: page.locator(':focus') })
    .getByText(/^(today|yesterday)$/)
    .last()
    .waitFor();
  expect(await scroller(page).evaluate((view) => view.scrollTop)).toBe(place);
  await list.agreesWithService();

  await scrollTo(0.7);
  await hasNoHole();
  const left = await list.rows.nth(12).getByRole('link').innerText();
  await page.getByRole('link', { name: left, exact: true }).press('Enter');
  await page.getByRole('heading', { name: left, exact: true }).waitFor();
  await page.getByRole('link', { name: 'Holdings', exact: true }).last().press('Enter');
  await list.hasFocus(page.getByRole('link', { name: left, exact: true }));
  await hasNoHole();

  await enlargeText(page);
  await scrollTo(0.5);
  await hasNoHole();
  await takePicture(page, 'holdings/large-enlarged');
});
