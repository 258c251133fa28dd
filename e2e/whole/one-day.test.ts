import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { fakeCli } from '@orvelle/cli-standin/fake-cli.ts';
import { sealedMachine } from '@orvelle/cli-standin/sealed-machine.ts';
import { decideAtBank, madeUpKey } from '@orvelle/service-standin/banks/test-banks.ts';
import { checkOut } from '@orvelle/service-standin/billing/test-checkout.ts';
import { type PersonId, people } from '@orvelle/service-standin/people.ts';
import { type Service, startService } from '@orvelle/service-standin/service.ts';
import { exchange, signIn } from '@orvelle/service-standin/test-client.ts';
import { keyed } from '@orvelle/service-standin/tools/test-tools.ts';
import type { Page } from 'playwright-core';
import { beforeAll, expect, it } from 'vitest';
import { launchTerminal, openPanel, typeLine } from '../agents/panel.ts';
import { chatButton, log, say, untilAtRest } from '../chat/chat-page.ts';
import { hero, NOW } from '../dashboard/dashboard-page.ts';
import { continueToBank, saveOwnApp } from '../harness/bank-steps.ts';
import { button, card, menuItem, signInAs, signOut } from '../harness/controls.ts';
import { type Launched, launch } from '../harness/launch.ts';
import { FIRST_WINDOW } from '../harness/look.ts';
import { openRoute } from '../harness/routes.ts';
import {
  askInNewChat,
  download,
  expectSettingsAndExport,
  expectTheBalance,
  expectTheBooks,
  expectThePublicPage,
  shows,
  spending,
} from './places.ts';
import {
  balanceOf,
  centsOf,
  converted,
  dollars,
  exact,
  flowsOf,
  type Reckoning,
  sum,
  TODAY,
  totalsOf,
} from './reckoning.ts';

// Theo's first day, one test after the other. He starts with an empty book and two dollars.
const day: Reckoning = { holdings: {}, paidIn: 2, steps: 0 };

let service: Service;
let app: Launched;
let page: Page;
let cli: ReturnType<typeof fakeCli>;
let downloads: string;

beforeAll(async () => {
  const machine = sealedMachine();
  cli = fakeCli(machine);
  downloads = join(machine.home, 'Downloads');
  mkdirSync(downloads);
  service = await startService({ now: NOW, bankImportMs: 400 });
  app = await launch({ service, machine });
  page = app.page;
  await page.setViewportSize(FIRST_WINDOW);
  return async () => {
    await app.close();
    await service.close();
    machine.remove();
  };
});

let hasFailed = false;

/**
 * One step of the day. After a failed one the others are skipped, since each would wait for a timeout
 * and fail for the same reason.
 */
function step(name: string, run: () => Promise<unknown>) {
  it(name, async ({ skip, onTestFailed }) => {
    skip(hasFailed, 'an earlier step has failed');
    onTestFailed(() => {
      hasFailed = true;
    });
    await run();
  });
}

function stepAndCompare(name: string, run: () => Promise<unknown>) {
  step(name, run);
  step(`${name}: every place agrees`, async () => {
    await expectTheBooks(page, day);
    await expectTheBalance(page, day);
    await expectSettingsAndExport(page, day, downloads);
    if (day.handle) await expectThePublicPage(service.origin, day);
  });
}

async function handOver(from: PersonId, to: PersonId) {
  await signOut(page, people[from].name);
  await signInAs(page, service, to);
  await button(page, people[to].name).waitFor();
}

async function choose(name: string, option: string) {
  await page.getByRole('combobox', { name }).click();
  await page.getByRole('option', { name: option }).click();
}

async function addByHand(opener: string, type: string, name: string, value: string) {
  const dialog = page.getByRole('dialog', { name: 'Add a holding' });
  await openRoute(page, '/dashboard');
  await button(page, opener).click();
  await dialog.getByRole('listbox').waitFor();
  await page.keyboard.type(type);
  await page.keyboard.press('Enter');
  await page.keyboard.type(value);
  await dialog.getByRole('textbox', { name: 'Give it a name' }).fill(name);
  await button(page, 'Add it').click();
  await page.getByRole('heading', { level: 1, name }).waitFor();
}

step('signs in and onboards', async () => {
  await signInAs(page, service, 'theo');
  await shows(page.getByRole('combobox', { name: 'Your main currency' }), 'EUR');
  await button(page, 'Get started').click();
  await page.getByRole('heading', { name: 'Start with what you own' }).waitFor();
  await expectTheBalance(page, day);
  await expectSettingsAndExport(page, day, downloads);
});

stepAndCompare('adds savings and a mortgage by hand', async () => {
  await addByHand('Add one by hand', 'savings acc', 'Rainy day', '12,500.40');
  await addByHand('Add holding', 'mortgage', 'Boathouse loan', '4200.15');
  day.holdings['Rainy day'] = { group: 'Cash', cents: 12_500_40 };
  day.holdings['Boathouse loan'] = { group: 'Owed', cents: 4_200_15 };
});

stepAndCompare('adds a car through the assistant', async () => {
  await askInNewChat(page, day, 'I own a car worth 18k', 3);
  await chatButton(page, 'Approve').click();
  await shows(log(page), 'Saved Car (Car) at €18,000.00');
  await untilAtRest(page);
  day.holdings.Car = { group: 'Vehicles', cents: 18_000_00 };
});

stepAndCompare('corrects the car, and files it under an account', async () => {
  const dialog = page.getByRole('dialog');
  await openRoute(page, '/holdings');
  await page.getByRole('link', { name: 'Car', exact: true }).click();
  await button(page, 'Record value').click();
  await dialog.getByRole('textbox', { name: 'Amount' }).fill('17,250.50');
  await page.keyboard.press('Enter');
  await dialog.waitFor({ state: 'detached' });
  await button(page, 'Set account').click();
  await dialog.getByRole('textbox', { name: 'Name the account' }).fill('Garage');
  await page.keyboard.press('Enter');
  await dialog.waitFor({ state: 'detached' });
  day.holdings.Car = { group: 'Vehicles', cents: 17_250_50 };

  await openRoute(page, '/dashboard');
  // 12,500.40 + 17,250.50 - 4,200.15
  await shows(hero(page), '€25,550.75');
  await openRoute(page, '/settings/wealth');
  await shows(card(page, 'Accounts'), 'Garage 1 holding');
});

stepAndCompare('connects a bank', async () => {
  await openRoute(page, '/settings/wealth');
  await button(page, 'Set up bank connection').click();
  await saveOwnApp(page, madeUpKey());
  await choose('Country', 'Lithuania');
  await button(page, 'Kustbanken').click();
  app.act('open-url', await decideAtBank(await continueToBank(app)));
  await card(page, 'Connected banks').getByText('Up to date').waitFor();

  // The bank makes up new accounts each time, so their balances are read from the service.
  type Account = Record<'id' | 'name' | 'balance', string>;
  const theo = await signIn(service, 'theo');
  const { body } = await theo.get<{ connections: [{ accounts: [Account, Account] }] }>('/wealth/banks');
  const [everyday, savings] = body.connections[0].accounts;
  const accounts = [
    { id: everyday.id, kind: 'CHECKING' as const },
    { id: savings.id, kind: 'SAVINGS' as const },
  ];
  day.bank = {
    balances: { 'Everyday account': centsOf(everyday.balance), 'Holiday savings': centsOf(savings.balance) },
    thisMonth: flowsOf(accounts, '2026-12-01', TODAY),
    lastMonth: flowsOf(accounts, '2026-11-01', '2026-11-30'),
  };
  for (const [name, cents] of Object.entries(day.bank.balances))
    day.holdings[name] = { group: 'Cash', cents };
});

step('reads last month’s spending, on its page and from the assistant', async () => {
  const { lastMonth } = day.bank!;
  await openRoute(page, '/spending');
  await button(page, 'Previous period').click();
  await spending(page, lastMonth);

  await askInNewChat(page, day, 'How much did I spend last month?', 3);
  await shows(log(page), `${exact(lastMonth.out)} went out and ${exact(lastMonth.in)} came in`);
  await shows(log(page).locator('[data-widget=spending]').last(), `Money out ${exact(lastMonth.out)}`);
  await untilAtRest(page);
});

step('invites Emil, who accepts', async () => {
  await openRoute(page, '/settings/organization');
  await button(page, 'Invite').click();
  await page.getByRole('dialog').getByLabel('Email address').fill(people.emil.email);
  await button(page, 'Send invitation').click();
  await shows(card(page, 'Pending invitations'), people.emil.email);

  await handOver('theo', 'emil');
  await openRoute(page, '/chat');
  await say(page, 'Accept the invitation');
  await chatButton(page, 'Approve').click();
  await shows(log(page), 'You have joined');
  await untilAtRest(page);
  await button(page, /^Personal/).click();
  await menuItem(page, /^Personal .*Viewer/).click();
});

// Emil's question is paid from the balance of the workspace's owner.
step('shows Emil the same books', () => expectTheBooks(page, day));

stepAndCompare('lets a local agent record a repayment', async () => {
  await handOver('emil', 'theo');
  await openRoute(page, '/dashboard');
  await openPanel(page, 'Terminal');
  await launchTerminal(page);
  const input = keyed({ holding: 'Boathouse loan', action: 'valuation', amount: '3700.05' });
  cli.play({ tool: 'orvelle__wealth_record', input }, { text: 'Recorded.' });
  await typeLine(page, 'The loan is down to 3,700.05');
  day.holdings['Boathouse loan'] = { group: 'Owed', cents: 3_700_05 };
  await shows(hero(page), exact(totalsOf(day).net));
});

stepAndCompare('publishes the profile', async () => {
  const option = (name: string) => page.getByRole('radio', { name, exact: true });
  await openRoute(page, '/social/profile');
  await page.getByLabel('Handle').fill('theo-marsh');
  await option('Figure').click();
  await option('Figure').and(page.locator('[aria-checked=true]')).waitFor();
  expect((await exchange(`${service.origin}/theo-marsh`)).status).toBe(404);
  await option('Public').click();
  await button(page, 'Make it visible').click();
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  day.handle = 'theo-marsh';
});

stepAndCompare('adds funds', async () => {
  await openRoute(page, '/settings/billing');
  await card(page, 'Balance').getByRole('button', { name: 'Add funds' }).click();
  await expect
    .poll(() => app.records)
    .toContainEqual({ what: 'open', detail: expect.stringContaining(`${service.origin}/settings/billing`) });
  app.act('open-url', await checkOut(service, { person: 'theo', amount: '25' }));
  await page.getByText('Payment successful!').waitFor();
  day.paidIn += 25;
  await page.getByRole('link', { name: 'See all' }).click();
  const balance = dollars(Math.round(balanceOf(day) / 100));
  await shows(page.getByRole('row', { name: /Funds added/ }), `+$25.00 ${balance}`);
});

step('exports the record as a table', async () => {
  await openRoute(page, '/settings/wealth');
  const [columns = [], ...lines] = (await download(page, downloads, 'csv'))
    .split('\r\n')
    .map((line) => line.split(','));
  const total = (column: string, record: string, month: string) =>
    sum(
      lines
        .filter(([kind, , date]) => kind === record && date?.startsWith(month))
        .map((cells) => centsOf(cells[columns.indexOf(column)]!)),
    );
  const { lastMonth } = day.bank!;
  expect(total('net_worth_part', 'holding', TODAY)).toBe(totalsOf(day).net);
  expect(total('base_amount', 'transaction', '2026-11')).toBe(lastMonth.in - lastMonth.out);
});

step('shows it all to the operator', async () => {
  const { net } = totalsOf(day);
  const [worth, balance] = [dollars(converted(net, 'EUR', 'USD')), `$${balanceOf(day) / 10_000}`];
  const sheet = page.locator('[data-slot=sheet-content]');
  await handOver('theo', 'olga');

  await openRoute(page, '/admin/users');
  await shows(page.getByRole('row', { name: /Theo Marsh/ }), `${worth} ${balance}`);
  await page.getByText('Theo Marsh').click();
  for (const [name, { group, cents }] of Object.entries(day.holdings)) {
    await shows(sheet, `${name} ${exact(group === 'Owed' ? -cents : cents)}`);
  }
  await shows(sheet, `Total ${exact(net)} Net worth (USD) ${worth}`);
  await shows(sheet, `Credits ${balance}`);
  await page.keyboard.press('Escape');

  await openRoute(page, '/admin/billing-logs?entityId=theo');
  await shows(page.getByRole('row').nth(1), `-$0.0005 ${balance}`);
  await shows(page.getByRole('table'), '+$25.00');

  await openRoute(page, '/admin');
  await page.getByText('Money data checks out').waitFor();
});
