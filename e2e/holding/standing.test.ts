import type { HoldingCreateAnswer } from '@orvelle/wealth/wire/holding-writes.ts';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { toasts } from '../harness/controls.ts';
import { lookAt, lookAtBothSizes } from '../harness/look.ts';
import { type HoldingPage, hasFocus, launchHoldingPage, shows } from './holding-page.ts';

let app: HoldingPage;

beforeAll(async () => {
  app = await launchHoldingPage('nora', { liveTiming: { gatherMs: 10 } });
});

afterAll(() => app?.close());

const undoOn = (text: string) =>
  app.card('Activity').getByRole('listitem').filter({ hasText: text }).getByRole('button', { name: 'Undo' });

describe('the ledger', () => {
  it('refuses to undo what a later change built on, and undoes that later one', async () => {
    await app.elsewhere('patch', '/holdings/cabin', { value: '1700000' });
    await app.elsewhere('patch', '/holdings/cabin', { value: '1800000' });
    await app.open('cabin');

    await undoOn('1,700,000.00').click();
    await app.toast('A later change already built on that one.');
    await undoOn('1,800,000.00').dblclick();
    await app.toast(/Undone.*Summer cabin/);
    await shows(app.hero, '1,700,000.00');
    expect((await app.stored('cabin')).value.native).toBe('1700000');
  });

  it('leaves for the list when the undo takes the holding itself away', async () => {
    const opening = { type: 'savings-account', name: 'Entered by mistake', value: '100', currency: 'EUR' };
    const { holdingId } = await app.elsewhere<HoldingCreateAnswer>('post', '/holdings', opening);
    await app.open(String(holdingId));
    await app.card('Value over time').locator('.recharts-reference-dot').waitFor();
    await lookAt(app.page, 'holding/first-day');

    await undoOn('€100.00').click();
    await app.page.waitForURL('**/holdings');
  });

  it('marks a figure as still correct', async () => {
    await app.open('joint-account');
    await app.button('Still correct').click();
    // In the evening west of Greenwich, the service's own day is the next one already.
    await shows(app.hero, /Value updated (today|yesterday)/);
    expect((await app.stored('joint-account')).freshness.freshness).toBe('fresh');
  });
});

describe('leaving the books', () => {
  it('archives, restores, and restores again what was archived elsewhere', async () => {
    const row = app.page.getByRole('link', { name: 'Family car' });
    app.goTo('/holdings');
    await row.click();
    await app.chooseFromMenu('Archive');
    await app.control.fault({
      path: '/wealth/holdings/car/archive',
      effect: 'refuse',
      status: 502,
      body: {},
    });
    await app.button('Archive').click();
    await app.toast('That may have been saved');
    await app.button('Archive').click();

    // Both the list and the page were read moments ago. Still, the list must be read again, and so must the
    // page.
    await app.page.getByRole('link', { name: 'Gold coins' }).waitFor();
    await row.waitFor({ state: 'detached' });
    await app.open('car');
    await app.button('Restore').press('Enter');
    await app.toast('Family car is back on your books');
    await hasFocus(app.button('Record value'));

    await app.elsewhere('post', '/holdings/car/archive');
    await app.button('Restore').click();
    await app.button('Record value').waitFor();
    expect((await app.stored('car')).status).toBe('ACTIVE');
  });

  it('archives anew after an archiving whose answer was lost, and a restore', async () => {
    await app.open('gold');
    await app.chooseFromMenu('Archive');
    await app.control.fault({ path: '/wealth/holdings/gold/archive', effect: 'drop' });
    await app.button('Archive').click();
    await app.button('Cancel').click();
    await toasts(app.page, 'The screen is up to date again').locator('[data-close-button]').click();
    await app.button('Restore').click();
    await app.button('Record value').waitFor();

    await app.chooseFromMenu('Archive');
    await app.button('Archive').click();
    await app.page.waitForURL('**/holdings');
    expect((await app.stored('gold')).status).toBe('ARCHIVED');
  });

  it('undoes a sale', async () => {
    await app.open('motorcycle');
    await lookAt(app.page, 'holding/sold');
    // The value falls on the day of the sale. Up to then the line must not slope down, and it must not go
    // below zero.
    const chart = app.card('Value over time');
    expect(await chart.locator('.recharts-area-curve').getAttribute('d')).toMatch(/^[^C]+$/);
    expect(await chart.innerText()).not.toContain('-€');
    await app.button('Undo the sale').click();
    await app.button('Record value').waitFor();
    expect(await app.stored('motorcycle')).toMatchObject({ status: 'ACTIVE', sold: false });
  });
});

describe('arriving', () => {
  const range = (name: string) => app.card('Value over time').getByRole('button', { name });

  it('carries nothing over to the holding that a link leads to', async () => {
    await app.open('apartment');
    await app.open('mortgage');
    await range('1Y').click();
    await app.button('Add details').click();
    await app
      .card('Collateral')
      .getByRole('link', { name: /^Apartment/ })
      .click();
    await app.heading('Apartment, Lindenstrasse 14').waitFor();
    expect(await range('1M').getAttribute('aria-pressed')).toBe('true');

    await app.button('Record value').click();
    await app.dialog.getByRole('textbox', { name: 'Amount' }).fill('650000');
    await app.open('mortgage');
    await app.dialogCloses();
    await app.button('Add details').waitFor();
    await app.button('Record value').click();
    expect(await app.dialog.getByRole('textbox', { name: 'Amount' }).inputValue()).toBe('');
    await app.page.keyboard.press('Escape');
  });

  it('opens the record dialog once for "record=1", and keeps it open over a change', async () => {
    await app.open('bitcoin', '?record=1');
    await shows(app.dialog, 'Correct how many');
    await app.elsewhere('patch', '/holdings/bitcoin', { name: 'Cold wallet' });
    await shows(app.page.locator('h1'), 'Cold wallet');
    await app.button('Cancel').click();
    await app.dialogCloses();

    await app.elsewhere('patch', '/holdings/bitcoin', { name: 'Bitcoin' });
    await app.heading('Bitcoin').waitFor();
    expect(app.page.url()).toContain('record=1');
    expect(await app.dialog.count()).toBe(0);
  });

  it('comes from the list to the reminder, in a window too low to show it', async () => {
    await app.page.setViewportSize({ width: 800, height: 560 });
    app.goTo('/holdings');
    await app.button('More actions for World index fund').click();
    await app.page.getByRole('menuitem', { name: 'Set update reminder' }).click();

    const row = app.page.locator('#cadence');
    await hasFocus(row);
    const { y = 0 } = (await row.boundingBox()) ?? {};
    expect(y).toBeGreaterThan(200);
    expect(y).toBeLessThan(320);
    await lookAtBothSizes(app.page, 'holding/cadence');
  });

  it.each([
    'nothing-of-ours',
    '..%2Fportfolio',
    '..%2F..%2Fauth%2Fget-session',
    'car%3Fx=1',
    'car%2Farchive',
  ])('finds no holding at %s', async (id) => {
    await app.open('gold');
    app.goTo(`/holdings/${id}`);
    await shows(app.page.getByRole('main').getByRole('alert'), 'We could not load your holdings.');
  });
});
