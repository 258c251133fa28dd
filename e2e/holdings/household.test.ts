import { HOUSEHOLD_ID } from '@orvelle/service-standin/people.ts';
import { signIn } from '@orvelle/service-standin/test-client.ts';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { start } from '../harness/controls.ts';
import { launchSignedIn, type SignedIn } from '../harness/launch-signed-in.ts';
import { lookAt, lookAtBothSizes } from '../harness/look.ts';
import { type List, listOf } from './list.ts';

const IN_DOUBT = 'That may have been saved';

// All tests change the same household's books, one after the other.
let app: SignedIn;
let page: Page;
let list: List;

beforeAll(async () => {
  app = await launchSignedIn('nora');
  page = app.page;
  list = listOf(app);
  await list.open();
});

afterAll(() => app?.close());

const valueEditor = (name: string) => list.row(name).getByRole('button', { name: /^Edit value/ });
const shows = (name: string, text: string) => list.row(name).getByText(text).first().waitFor();
const noDialog = () => page.getByRole('dialog').waitFor({ state: 'detached' });

async function archive(name: string) {
  await list.choose(name, 'Archive');
  // Enter counts only once the dialog has taken the focus.
  await page
    .getByRole('dialog', { name: `Archive ${name}?` })
    .locator(':focus')
    .waitFor();
  await page.getByRole('button', { name: 'Archive', exact: true }).press('Enter');
}

it('shows every holding whole, and totals that are the reader’s part', async () => {
  await list.agreesWithService();
  expect(await list.total('Owed').innerText()).toBe('€295,350');
  await shows('Summer cabin, Öland', "50% this workspace's share");
  await shows('Workplace pension', 'Counted through what is inside');
  await shows("Linh's savings, held for her", "Awaiting today's rate for VND");
  await lookAtBothSizes(page, 'holdings/list');

  await list.row('Summer cabin, Öland').getByRole('link').focus();
  await page.keyboard.press('Tab');
  await list.hasFocus(valueEditor('Summer cabin, Öland'));
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await page.getByRole('menu').waitFor();
  expect(await page.getByRole('menuitem').allInnerTexts()).toEqual([
    'Record value',
    'Still correct',
    'Ask in chat',
    'Set update reminder',
    'Archive',
  ]);
  await lookAt(page, 'holdings/menu');
  await page.keyboard.press('Escape');
});

it('searches, filters and sorts without moving the totals', async () => {
  await list.search.pressSequentially('oland');
  await list.lists(['Summer cabin, Öland']);
  await list.agreesWithService();
  await list.search.fill('lighthouse');
  await page.getByText('No holding matches lighthouse').waitFor();
  await list.search.fill('nordbank');
  await list.lists(['Rainy-day savings', 'Current account', 'Mortgage']);

  await page.getByRole('combobox', { name: 'Sort' }).press('Enter');
  await list.arrowTo(page.getByRole('option', { name: 'Last valued' }));
  await page.keyboard.press('Enter');
  await list.lists(['Current account', 'Rainy-day savings', 'Mortgage']);

  await list.search.clear();
  app.goTo('/holdings?filter=needs-value');
  await list.lists(['Summer cabin, Öland', 'Gold coins', 'Joint account']);
  await lookAt(page, 'holdings/needs-update');
});

it('takes "Still correct" from beside the date and from the menu', async () => {
  await list.row('Joint account').getByRole('button', { name: 'Still correct' }).press('Enter');
  await list.toast('Marked as still correct');
  await list.lists(['Summer cabin, Öland', 'Gold coins']);
  await list.choose('Summer cabin, Öland', 'Still correct');
  await list.lists(['Gold coins']);
  await list.chip('All').press('Enter');
});

it('keeps a group folded over a restart of the page', async () => {
  await page.getByRole('button', { name: 'Vehicles, 1 holding' }).press('Space');
  await list.row('Family car').waitFor({ state: 'detached' });
  await list.open();
  await page.reload();
  await page.getByRole('button', { name: 'Vehicles, 1 holding', expanded: false }).press('Enter');
  await list.row('Family car').waitFor();
});

it('edits a value in place: Escape leaves it, a failure keeps the text, Enter saves it', async () => {
  const field = page.getByRole('dialog').getByRole('textbox');
  await list.type(valueEditor('Family car'), '1');
  await page.keyboard.press('Escape');
  await noDialog();
  await list.hasFocus(valueEditor('Family car'));
  await page.keyboard.press('Enter');
  expect(await field.inputValue()).toBe('21500');
  await lookAt(page, 'holdings/edit');

  await field.fill('plenty');
  await page.keyboard.press('Enter');
  await list.toast('plenty');
  expect(await field.inputValue()).toBe('plenty');

  await app.control.fault({ path: '/wealth/holdings/car', method: 'PATCH', effect: 'drop' });
  await field.fill('19.5k');
  await page.keyboard.press('Enter');
  await list.toast(IN_DOUBT);
  await page.keyboard.press('Enter');
  await list.toast('Saved as €19,500.00');
  await shows('Family car', '€19,500');
  await list.hasFocus(valueEditor('Family car'));
  await list.agreesWithService();

  await list.type(list.row('Bitcoin').getByRole('button', { name: /^Edit how many/ }), '2');
  await page.keyboard.press('Enter');
  await shows('Bitcoin', '2 tokens');
  await list.agreesWithService();
});

it('archives and restores twice', async () => {
  for (let round = 0; round < 2; round++) {
    await archive('Family car');
    await list.toast('Family car archived');
    await list.row('Family car').waitFor({ state: 'detached' });
    await list.hasFocus(page.getByRole('button', { name: 'More actions for Loan to Elin' }));
    await list.agreesWithService();

    await list.chip('Archived').press('Enter');
    await list.lists(['Family car', 'Motorcycle']);
    await list.hasFocus(list.chip('Archived'));
    await list.choose('Family car', 'Restore');
    await list.lists(['Motorcycle']);
    await list.hasFocus(page.getByRole('button', { name: 'More actions for Motorcycle' }));
    await list.chip('All').press('Enter');
    await list.row('Family car').waitFor();
    await list.agreesWithService();
  }
});

it('archives once after a lost answer', async () => {
  // Without live updates, the list does not hear of the change before the second press.
  const alone = await start('nora', {
    prepare: ({ control }) => control.order('live', { servesStream: false, announcesStream: false }),
  });
  const ownList = listOf(alone);
  await ownList.open();
  await alone.control.fault({ path: '/wealth/holdings/car/archive', effect: 'drop' });
  await ownList.choose('Family car', 'Archive');
  const confirm = alone.page.getByRole('button', { name: 'Archive', exact: true, disabled: false });
  await alone.page.getByRole('dialog').locator(':focus').waitFor();
  await confirm.press('Enter');
  await ownList.toast(IN_DOUBT);

  // The second press sends the same key. With another one the service would refuse it, since the car is
  // archived already.
  await confirm.press('Enter');
  await ownList.toast('Family car archived');
  await ownList.agreesWithService();
});

it('undoes a sale from the archive', async () => {
  await list.chip('Archived').press('Enter');
  await shows('Motorcycle', 'sold');
  await lookAt(page, 'holdings/archived');
  await list.choose('Motorcycle', 'Undo the sale');
  await page.getByText('Nothing is archived').waitFor();
  await list.hasFocus(list.chip('Archived'));
  await list.chip('All').press('Enter');
  await shows('Motorcycle', '€4,200');
  await list.agreesWithService();
});

it('leads to a holding’s page, and shows on return what was changed there', async () => {
  await list.choose('Family car', 'Record value');
  await page.getByRole('dialog', { name: 'Record value' }).waitFor();
  await page.keyboard.press('Escape');
  await noDialog();

  await list.open();
  await list.choose('Summer cabin, Öland', 'Set update reminder');
  await page.locator('#cadence:focus-within').waitFor();
  await list.type(page.getByRole('button', { name: /^Edit your share/ }).first(), '12.5');
  await page.keyboard.press('Enter');
  await noDialog();

  await list.open();
  await shows('Summer cabin, Öland', "12.50% this workspace's share");
  await list.agreesWithService();
});

it('follows what somebody else records', async () => {
  const jonas = await signIn(app.service, 'jonas');
  await jonas.patch('/wealth/holdings/car', { idempotencyKey: 'jonas', value: '18000' });
  await shows('Family car', '€18,000');
});

it('keeps the rows when a read fails, and falls back on the last ones it stored', async () => {
  await app.control.fault({ path: '/wealth/holdings', effect: 'disconnect', times: 'always' });
  await app.control.order('publish', { workspaceId: HOUSEHOLD_ID, field: 'd/wealth' });
  await page.getByText('We could not load your holdings.').waitFor();
  await list.agreesWithService();

  await list.chip('Archived').press('Enter');
  await page.getByRole('alert').getByRole('button', { name: 'Try again' }).waitFor();
  await list.chip('All').press('Enter');
  await shows('Family car', '€18,000');
  await lookAt(page, 'holdings/cached');

  await app.control.order('clear-faults');
  const retry = page.getByRole('main').getByRole('status').getByRole('button');
  await retry.press('Enter');
  await expect.poll(() => retry.count()).toBe(0);
});
