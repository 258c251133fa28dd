import { existsSync, mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { sealedMachine } from '@orvelle/cli-standin/sealed-machine.ts';
import {
  connectBank,
  decideAtBank,
  landingIn,
  madeUpKey,
} from '@orvelle/service-standin/banks/test-banks.ts';
import { exchange } from '@orvelle/service-standin/test-client.ts';
import { booksOf } from '@orvelle/service-standin/wealth/test-books.ts';
import { expect, it, onTestFinished } from 'vitest';
import { NOW } from '../dashboard/dashboard-page.ts';
import { continueToBank, saveOwnApp } from '../harness/bank-steps.ts';
import { button, card, menuItem, routeOf, start, toasts } from '../harness/controls.ts';
import { lookAt, lookAtBothSizes } from '../harness/look.ts';

const filesIn = (folder: string) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name));

it('connects a first bank, and keeps its key nowhere on the device', async () => {
  const app = await start('emil', { bankImportMs: 3_600_000 });
  const { page, control, goTo, act } = app;
  const banks = card(page, 'Connected banks');
  const dialog = page.getByRole('dialog');
  const key = madeUpKey();
  goTo('/settings/wealth');

  await button(page, 'Set up bank connection').scrollIntoViewIfNeeded();
  await lookAt(page, 'banks/none');
  await button(page, 'Set up bank connection').click();
  await lookAtBothSizes(page, 'banks/setup');
  await saveOwnApp(page, key);

  await page.getByRole('combobox', { name: 'Country' }).click();
  await page.getByRole('option', { name: 'Lithuania' }).click();
  await button(page, 'Kustbanken').waitFor();
  await lookAtBothSizes(page, 'banks/picker');
  await button(page, 'Kustbanken').dblclick();
  await lookAt(page, 'banks/summary');
  act('open-url', await decideAtBank(await continueToBank(app)));
  await banks.getByText('Importing your history…').waitFor();
  await dialog.waitFor({ state: 'detached' });
  expect(await routeOf(page)).toBe('/settings/wealth');
  await lookAt(page, 'banks/importing');
  await control.order('banks', { importMs: 400 });
  await banks.getByText('Up to date').waitFor();
  expect(await banks.getByText(/^Imported [\d,]+ transactions back to/).count()).toBe(2);

  const secret = key.split('\n')[1]!;
  const holdsKey = (path: string) =>
    existsSync(path) &&
    ['latin1', 'utf16le'].some((form) => readFileSync(path).includes(secret, form as 'latin1'));
  expect(filesIn(app.dataFolder).filter(holdsKey)).toEqual([]);
  expect(await page.content()).not.toContain(secret);
  // The page's storage is asked directly, since the browser writes it to disk only some seconds later.
  expect(await page.evaluate(() => JSON.stringify([localStorage, sessionStorage]))).not.toContain(secret);
});

it('merges an imported account, undoes that, refreshes, reconnects and disconnects its bank', async () => {
  const app = await start('emil', {
    // The bank's own day brings new payments, so no midnight may fall into this test.
    now: NOW,
    bankImportMs: 400,
    async prepare({ client }) {
      await booksOf(client).add('checking-account', { name: 'Kept by hand', value: '700' });
      await client.put('/wealth/banks/own-app', { applicationId: 'my-app-1234', privateKey: madeUpKey() });
      await connectBank(client);
    },
  });
  const { page, client, control, goTo, act } = app;
  const books = booksOf(client);
  const banks = card(page, 'Connected banks');
  const dialog = page.getByRole('dialog');
  goTo('/settings/wealth');
  await banks.getByText('Up to date').scrollIntoViewIfNeeded();
  await lookAtBothSizes(page, 'banks/imported');

  const apart = Number(await books.netWorth());
  async function merge() {
    await button(page, 'Same as…').first().click();
    await menuItem(page, 'Kept by hand').click();
    await button(page, 'Merge').dblclick();
    await toasts(page, 'Merged into Kept by hand').waitFor();
    expect(Number(await books.netWorth())).toBeCloseTo(apart - 700, 2);
  }
  await merge();
  await toasts(page).getByRole('button', { name: 'Undo' }).click();
  await toasts(page, 'Undone').waitFor();
  await toasts(page, 'Merged').waitFor({ state: 'detached' });
  expect(Number(await books.netWorth())).toBe(apart);
  await merge();
  const merged = await books.netWorth();

  await button(page, 'Refresh now').click();
  await button(page, /^Refresh again at/).waitFor();

  const { connections } = await books.get<{ connections: { id: string }[] }>('/banks');
  const connectionId = connections[0]!.id;
  await control.order('bank-condition', { workspaceId: 'workspace-emil', connectionId, condition: 'ended' });
  await banks.getByText('Access to Kustbanken has ended.').waitFor();
  await lookAt(page, 'banks/ended');
  goTo('/dashboard');
  await page.getByRole('link', { name: 'Reconnect' }).click();
  await dialog.getByRole('heading', { name: 'Reconnect Kustbanken' }).waitFor();
  act('open-url', await decideAtBank(await continueToBank(app)));
  await banks.getByText('Up to date').waitFor();

  await button(page, 'Disconnect').click();
  await lookAt(page, 'banks/disconnect');
  await dialog.getByRole('button', { name: 'Disconnect' }).click();
  await page.getByTestId('connected-banks-empty').waitFor();
  expect(await books.netWorth()).toBe(merged);
});

it('says that a consent was cancelled or has expired', async () => {
  const app = await start('nora');
  const { page, control, service, goTo, act } = app;
  const alert = page.getByTestId('bank-landing-alert');
  async function leaveForBank() {
    await button(page, 'Connect a bank').click();
    await page.getByRole('searchbox').fill('azuolo');
    await page.getByTestId('bank-institution').click();
    return continueToBank(app);
  }
  goTo('/settings/wealth');

  act('open-url', await decideAtBank(await leaveForBank(), 'cancel'));
  await alert.getByText('You cancelled at the bank.').waitFor();
  const late = await leaveForBank();
  await control.order('clock', { now: new Date(service.clock.now().getTime() + 3_600_000).toISOString() });
  act('open-url', landingIn((await exchange<string>(late)).body));
  await alert.getByText('That link expired.').waitFor();
  await control.order('bank-condition', { condition: 'ending' });
  await button(page, 'Reconnect').waitFor();
  await lookAtBothSizes(page, 'banks/expired-and-ending');
});

it('takes settings from the keyboard, and saves both exports', async () => {
  const machine = sealedMachine();
  onTestFinished(machine.remove);
  const downloads = join(machine.home, 'Downloads');
  mkdirSync(downloads);
  const { page, service, goTo } = await start('nora', { machine });
  goTo('/settings/wealth');
  await card(page, 'Recent activity').waitFor();
  await page.setViewportSize({ width: 1280, height: 3400 });
  await lookAt(page, 'wealth-settings/whole');
  await page.setViewportSize({ width: 800, height: 4200 });
  await lookAt(page, 'wealth-settings/whole-small');
  await page.setViewportSize({ width: 1280, height: 820 });

  const crypto = page.getByRole('combobox', { name: 'Update reminder for Crypto' });
  await crypto.press('Enter');
  await page.getByRole('option', { name: 'Weekly' }).press('Enter');
  await expect.poll(() => crypto.innerText()).toBe('Weekly');
  await crypto.and(page.locator(':focus')).waitFor();

  await button(page, 'Manage Fuel').click();
  await menuItem(page, 'Rename').click();
  await page.getByRole('menu').waitFor({ state: 'detached' });
  await page.keyboard.type(' and power\n');
  await page.locator('[aria-label="Manage Fuel and power"]:focus').waitFor();
  await button(page, 'Manage Fees').click();
  await menuItem(page, 'Hide').click();
  await button(page, 'Show hidden (1)').click();
  await button(page, 'Add category').click();
  await lookAt(page, 'wealth-settings/categories');
  await button(page, 'Manage Home').click();
  await menuItem(page, 'Merge').click();
  await lookAt(page, 'wealth-settings/merge');
  await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();

  async function download(format: string) {
    await button(page, `Download ${format.toUpperCase()}`).click();
    const name = `orvelle-lindqvist-household-${service.clock.today()}.${format}`;
    await expect.poll(() => readdirSync(downloads)).toContain(name);
    return readFileSync(join(downloads, name), 'utf8');
  }
  const record = JSON.parse(await download('json'));
  expect(record.holdings).toContainEqual(expect.objectContaining({ name: 'Rainy-day savings' }));
  const table = await download('csv');
  expect(table).toMatch(/^\uFEFFrecord,/);
  const rows = table.split('\r\n').filter((line) => line.startsWith('transaction,'));
  expect(rows).toHaveLength(record.transactions.length);
  expect(rows.join()).toContain('Bäckerei Korn');
});
