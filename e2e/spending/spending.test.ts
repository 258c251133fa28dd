import { askForBank, decideAtBank } from '@orvelle/service-standin/banks/test-banks.ts';
import type { SpendingOverview } from '@orvelle/wealth/wire/spending.ts';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { euros, NOW } from '../dashboard/dashboard-page.ts';
import { button } from '../harness/controls.ts';
import { launchSignedIn, type SignedIn } from '../harness/launch-signed-in.ts';
import { lookAt, lookAtBothSizes } from '../harness/look.ts';

let app: SignedIn;

const part = (name: string) => app.page.getByTestId(`spending-${name}`);
const shows = (name: string, text: string) => expect.poll(() => part(name).textContent()).toContain(text);

const moneyOut = async (query: string) =>
  euros((await app.client.get<SpendingOverview>(`/wealth/spending/overview?${query}`)).body.moneyOut);

beforeAll(async () => {
  app = await launchSignedIn('nora', { now: NOW });
  await app.page.getByRole('link', { name: 'Spending', exact: true }).click();
});
afterAll(() => app.close());

it('shows the period of a bar that is pressed, by pointer or by keyboard', async () => {
  const { page } = app;
  const may = page.locator('.recharts-bar-rectangle').nth(4);
  await may.waitFor();
  await lookAtBothSizes(page, 'spending/page');

  const spent = await moneyOut('granularity=month&anchor=2026-05-01');
  await may.hover();
  await expect.poll(() => page.locator('[data-slot=chart-tooltip]').textContent()).toBe(`May${spent}`);
  await may.click();
  await shows('money-out', spent);

  await part('bucket-2026-10-01').focus();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await shows('period-label', 'November 2026');
  expect((await page.locator(':focus').locator('..').boundingBox())?.width).toBeGreaterThan(50);
});

it('takes two days in either order, and none after today', async () => {
  const { page } = app;
  await page.getByRole('radio', { name: 'Custom' }).click();
  await part('custom-trigger').click();
  await page.getByLabel('To', { exact: true }).fill('2026-09-10');
  await page.getByLabel('From', { exact: true }).fill('2026-12-27');
  await page.keyboard.press('Enter');
  await shows('period-label', 'November 2026');

  await page.getByLabel('From', { exact: true }).fill('2026-12-20');
  await page.keyboard.press('Enter');
  await shows('period-label', 'Sep 10 – Dec 20, 2026');
  await shows('money-out', await moneyOut('granularity=custom&from=2026-09-10&to=2026-12-20'));

  // The period before this one would begin on days that the service refuses.
  await part('custom-trigger').click();
  await page.getByLabel('From', { exact: true }).fill('1950-01-01');
  await page.keyboard.press('Enter');
  await expect.poll(() => button(page, 'Previous period').isDisabled()).toBe(true);
});

it("brings a merchant's transactions into view, and returns to the row after a note", async () => {
  const { page } = app;
  await part('merchant-hausverwaltung-linde').click();
  await shows('transactions', '14 transactions');
  await expect.poll(async () => (await part('transactions').boundingBox())?.y).toBeLessThan(80);

  await part('transaction-list').getByRole('button').first().click();
  await page.getByLabel('Note').fill('With the new boiler');
  await lookAt(page, 'spending/note');
  await button(page, 'Save').dblclick();
  await expect.poll(() => page.locator(':focus').textContent()).toContain('“With the new boiler”');
  await part('transaction-dialog').waitFor({ state: 'detached' });

  await button(page, 'Clear filters').dblclick();
  await part('search').and(page.locator(':focus')).waitFor();
});

it('follows its bank from an ended access to none, and into the next import', async () => {
  const { page, control, client } = app;
  await control.order('bank-condition', { condition: 'ended' });
  await part('notice-ENDED').scrollIntoViewIfNeeded();
  await lookAt(page, 'spending/ended');

  await client.delete('/wealth/banks/connections/connection-nordbank?deleteTransactions=true');
  await part('connect').waitFor();
  await lookAt(page, 'spending/no-bank');

  await control.order('banks', { importMs: 3_600_000 });
  await decideAtBank((await askForBank(client)).body.url);
  await shows('importing', '0 of 2 accounts');
  await lookAt(page, 'spending/importing');
});
