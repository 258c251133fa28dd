import { afterAll, beforeAll, expect, it } from 'vitest';
import { lookAt, lookAtBothSizes } from '../harness/look.ts';
import { type HoldingPage, hasFocus, launchHoldingPage, shows } from './holding-page.ts';

let app: HoldingPage;

beforeAll(async () => {
  app = await launchHoldingPage('nora');
});

afterAll(() => app?.close());

const tick = (name: string) => app.dialog.getByRole('checkbox', { name });
const idsOf = (holdings: { id: string }[]) => holdings.map(({ id }) => id).sort();

it('corrects a name, a value, facts and a share', async () => {
  await app.open('car');
  await app.editInline(/^Edit name/, 'Estate car');
  await app.heading('Estate car').waitFor();

  await app.button('Record value').click();
  await app.dialog.getByRole('textbox', { name: 'Amount' }).fill('19.5k');
  await app.page.keyboard.press('Enter');
  await shows(app.hero, '€19,500.00');

  await app.editInline(/^Edit acquired/, 'March 2021');
  await app.editInline(/^Edit cost basis/, '39,000');
  await app.button('Add details').click();
  await hasFocus(app.button('Add make'));
  await app.editInline('Add make', 'Norrbil');
  await hasFocus(app.button('Edit make Norrbil'));
  await shows(app.card('Facts'), /Mar 2021.*€39,000\.00/s);
  await shows(app.hero, '-€19,500.00 (-50.0%)');

  await app.editInline(/^Edit this workspace's share/, '40');
  await shows(app.hero, /share.*40%/s);
  expect(await app.card('Facts').innerText()).not.toContain('share');
  // The row has gone with its button, and the keyboard is on the next one.
  await hasFocus(app.button(/^Edit acquired/));

  expect(await app.stored('car')).toMatchObject({
    name: 'Estate car',
    value: { native: '19500' },
    acquired: { date: '2021-03-01', precision: 'MONTH' },
    costBasis: { total: '39000' },
    attributes: { make: 'Norrbil' },
    yourSharePercent: '40',
  });
});

it('changes the type by keyboard', async () => {
  await app.open('car');
  await app.button('Change the type: Car').press('Enter');
  await hasFocus(app.dialog.getByRole('combobox'));
  await lookAtBothSizes(app.page, 'holding/type');
  await app.page.keyboard.type('caravan');
  await app.page.keyboard.press('Enter');
  await shows(app.dialog, 'New type: RV / caravan');
  await app.button('Change').press('Enter');

  await app.toast('Type changed to RV / caravan');
  await hasFocus(app.button('Change the type: RV / caravan'));
  expect((await app.stored('car')).type.slug).toBe('rv-caravan');
});

it('converts a currency once, although the first answer is lost', async () => {
  await app.open('loan-to-elin');
  await app.button('Change currency').click();
  await app.select('Keep it in', 'USD');
  await app.dialog.getByRole('radio', { name: 'Convert them' }).click();
  await app.dialog.getByRole('textbox', { name: 'One EUR is how many USD?' }).fill('1.1');
  await lookAtBothSizes(app.page, 'holding/currency');

  await app.control.fault({ path: '/wealth/holdings/loan-to-elin/currency', effect: 'drop' });
  await app.button('Change it').click();
  await app.toast('That may have been saved');
  await app.button('Change it').click();

  await app.toast('Now kept in USD');
  await shows(app.hero, '$7,150.00');
  expect(await app.stored('loan-to-elin')).toMatchObject({ currency: 'USD', value: { native: '7150' } });
});

it('files a holding under a new account, and then under one there was', async () => {
  await app.open('cabin');
  await app.button('Set account').click();
  await app.dialog.getByRole('textbox', { name: 'Name the account' }).fill(' Öland trust ');
  await lookAt(app.page, 'holding/account');
  await app.page.keyboard.press('Enter');
  await app.toast('Filed under Öland trust');
  expect((await app.stored('cabin')).account).toEqual({ name: 'Öland trust' });

  await app.button('Change account').click();
  await app.select('Account', 'Nordbank');
  await app.button('Save it').click();
  await shows(app.card('Facts'), 'Nordbank');
  expect((await app.stored('cabin')).account).toEqual({ name: 'Nordbank' });
});

it('pledges a second asset, is refused a third that day, and takes every pledge back', async () => {
  await app.open('mortgage');
  await app.button('Change secured by').click();
  await tick('Summer cabin').check();
  await lookAtBothSizes(app.page, 'holding/secured-by');
  await app.button('Save it').click();
  await shows(app.card('Collateral'), /Apartment.*50\.0%.*Summer cabin.*50\.0%/s);
  expect(idsOf((await app.stored('mortgage')).collateral.securedBy)).toEqual(['apartment', 'cabin']);

  await app.button('Change secured by').click();
  await tick('Gold coins').check();
  await app.button('Save it').click();
  await app.toast('A pledge for this debt is already recorded for today.');
  for (const name of ['Gold coins', 'Summer cabin', 'Apartment']) await tick(name).uncheck();
  await app.button('Save it').click();

  await app.dialogCloses();
  await app.card('Collateral').waitFor({ state: 'detached' });
  expect((await app.stored('mortgage')).collateral.securedBy).toEqual([]);
});

it('stops filling a wrapper at a refusal, and takes back the move that had landed', async () => {
  const inside = async () => idsOf((await app.stored('pension')).children);
  await app.open('pension');
  await app.button('Change what is inside').click();
  for (const name of ['Gold coins', 'Rainy-day savings', 'Bitcoin']) await tick(name).check();

  const body = { error: 'wealth.errors.conflict', message: 'Savings cannot go in there.' };
  await app.control.fault({
    path: '/wealth/holdings/savings',
    method: 'PATCH',
    effect: 'refuse',
    status: 422,
    body,
  });
  await app.button('Save it').click();
  await shows(app.dialog.getByRole('alert'), body.message);
  await shows(app.page.locator('[aria-label=Facts]'), 'Gold coins');
  await shows(app.dialog, 'instead of the value on record for it');
  expect(await inside()).toEqual(['gold', 'pension-bonds', 'pension-equities']);
  await lookAtBothSizes(app.page, 'holding/inside');

  await tick('Gold coins').uncheck();
  await tick('Pension bonds').uncheck();
  await app.button('Save it').click();
  await app.toast('Saved what is inside Workplace pension');
  await app.dialogCloses();
  await shows(app.card('Facts'), 'Bitcoin');
  expect(await inside()).toEqual(['bitcoin', 'pension-equities', 'savings']);
});

it('unlinks a price and keeps its last figure', async () => {
  const { value } = await app.stored('world-fund');
  await app.open('world-fund');
  await app.button('Unlink price').click();
  await app.dialog.getByRole('button', { name: 'Unlink price' }).click();

  await app.toast('The daily price is off.');
  await app.button('Record value').waitFor();
  expect(await app.stored('world-fund')).toMatchObject({ instrument: null, livePriced: false, value });
});

it('flips the reinvesting by its label, and sets the reminder that the menu leads to', async () => {
  await app.open('world-fund');
  await app.hero.getByText('Reinvests what it earns').click();
  await app.hero.getByRole('switch', { name: 'Reinvests what it earns', checked: true }).waitFor();

  await app.chooseFromMenu('Set update reminder');
  await hasFocus(app.page.locator('#cadence'));
  await lookAt(app.page, 'holding/reminder');
  await app.page.keyboard.press('Tab');
  await hasFocus(app.page.getByRole('combobox', { name: 'Update reminder' }));
  await app.select('Update reminder', 'Yearly');
  await app.toast('We will ask again');

  expect(await app.stored('world-fund')).toMatchObject({
    facts: { reinvests: true },
    cadence: { source: 'holding', updateEveryDays: 365 },
  });
});
