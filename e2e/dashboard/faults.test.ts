import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { card, tryAgain } from '../harness/controls.ts';
import { launchSignedIn, type SignedIn } from '../harness/launch-signed-in.ts';
import { lookAt, lookAtBothSizes, settled } from '../harness/look.ts';
import { curve, hero, NOW, recordValue, rowOf, showsNetWorthOf, watchLayoutShift } from './dashboard-page.ts';

const EMPTY_CHART = 'Your chart starts with your first value';
const CACHED_NOTE =
  /We could not reach the server\. These are the figures saved on this device on \w+ \d+, \d{4}/;
const ALL_READS = { path: '/wealth/*', method: 'GET', times: 'always' } as const;

let app: SignedIn;
let page: Page;

// These tests follow one device from its first start, when it has nothing stored.
beforeAll(async () => {
  app = await launchSignedIn('nora', {
    now: NOW,
    prepare: ({ control }) => control.fault({ ...ALL_READS, effect: 'disconnect' }),
  });
  ({ page } = app);
  await page.setViewportSize({ width: 1280, height: 820 });
});
afterAll(() => app.close());

it('says that it could not load, and shows no figure', async () => {
  await page.getByText('We could not load your wealth').waitFor();
  expect(await page.getByRole('main').textContent()).not.toMatch(/€/);
  await lookAt(page, 'dashboard/failed');
});

it('does not take a refused history for an empty one', async () => {
  await tryAgain(page, async () => {
    await app.control.order('clear-faults');
    await app.control.fault({ path: '/wealth/series', effect: 'refuse', status: 500, times: 'always' });
  });
  await showsNetWorthOf(page, app.client);
  await card(page, 'Net worth over time').getByText('Nothing is lost. Try again in a moment.').waitFor();
  await page.getByText('These figures could not be refreshed just now.').waitFor();
  await rowOf(card(page, 'Needs you'), 'Gold coins').waitFor();
  expect(await page.getByText(EMPTY_CHART).count()).toBe(0);
  await lookAt(page, 'dashboard/series-refused');

  await tryAgain(page, () => app.control.order('clear-faults'));
  await curve(page).waitFor();
  expect(await page.getByText('could not be refreshed').count()).toBe(0);
  await page.getByRole('heading', { name: 'Net worth over time' }).and(page.locator(':focus')).waitFor();
});

it('starts with the figures it last saw, which live ones replace without moving anything', async () => {
  const lastSeen = await hero(page).textContent();
  await app.control.fault({ ...ALL_READS, effect: 'hold' });
  await recordValue(app.client, 'car', '19000');
  await page.reload();
  await curve(page).waitFor();
  expect(await hero(page).textContent()).toBe(lastSeen);
  await lookAt(page, 'dashboard/before-the-answer');

  const shift = await watchLayoutShift(page);
  await app.control.order('clear-faults');
  await showsNetWorthOf(page, app.client);
  await rowOf(card(page, 'Needs you'), 'Gold coins').waitFor();
  await rowOf(card(page, 'Recent activity'), 'Family car').waitFor();
  await settled(page);
  expect(await shift()).toBe(0);
});

it('keeps those figures and their history under a note while the service is gone', async () => {
  const lastSeen = await hero(page).textContent();
  await app.control.fault({ ...ALL_READS, effect: 'disconnect' });
  await page.reload();
  await page.getByText(CACHED_NOTE).waitFor();
  await curve(page).waitFor();
  expect(await hero(page).textContent()).toBe(lastSeen);
  await lookAtBothSizes(page, 'dashboard/cached');

  await tryAgain(page, () => app.control.order('clear-faults'));
  await page.getByText(CACHED_NOTE).waitFor({ state: 'detached' });
  await page.getByRole('heading', { name: 'Net worth', exact: true }).and(page.locator(':focus')).waitFor();
  await rowOf(card(page, 'Needs you'), 'Gold coins').waitFor();
});

it('leaves whoever reads further down in peace when a later read fails', async () => {
  const activity = card(page, 'Recent activity');
  await activity.scrollIntoViewIfNeeded();
  await settled(page);
  const seenAt = await activity.boundingBox();
  await app.control.fault({ ...ALL_READS, effect: 'disconnect' });
  await recordValue(app.client, 'car', '18000');
  await page.getByText('These figures could not be refreshed just now.').waitFor();
  expect(await activity.boundingBox()).toEqual(seenAt);
});
