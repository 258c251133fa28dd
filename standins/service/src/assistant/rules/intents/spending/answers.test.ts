import { readFileSync } from 'node:fs';
import type { TransactionPage } from '@orvelle/wealth/wire/spending.ts';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { CURRENT, HOUSEHOLD_BANK_ID } from '../../../../banks/seed-banks.ts';
import { connectBank } from '../../../../banks/test-banks.ts';
import { HOUSEHOLD_ID } from '../../../../people.ts';
import { type Service, startService } from '../../../../service.ts';
import { openSpendingStore } from '../../../../spending/spending-store.ts';
import { controlOf, signIn, type TestClient } from '../../../../test-client.ts';
import { mintSession } from '../../../../tools/test-tools.ts';
import { accepted, TODAY } from '../../../../wealth/test-books.ts';
import { chatOf } from '../../../test-chat.ts';
import { money } from '../../plan.ts';

let service: Service;
let nora: TestClient;

beforeAll(async () => {
  service = await startService({ now: TODAY, control: true });
  nora = await signIn(service, 'nora');
});
afterAll(() => service.close());

/** After a write, the service reads its transactions again. */
const readAgain = (id: string) =>
  accepted(nora.patch(`/wealth/spending/transactions/${id}`, { note: 'Looked at' }));

async function answerTo(question: string, client = nora) {
  const chat = chatOf(service, client);
  await chat.say(question);
  return chat.shown();
}

// The household's transactions go back to April 15, 2025.
it.each([
  ['My spending in 2023', 'and none on record from Jan 1, 2023', '€0.00'],
  ['How much did I spend on groceries in 2023?', 'and none on record from Jan 1, 2023', 'no category'],
  [
    'My spending in 2025',
    'from Apr 15, 2025 to Jun 15, 2026, so what was spent before is missing',
    'nothing',
  ],
  ['How much did I spend on shopping last month?', '€49.90 came back from Kaufhaus Merlan', 'missing'],
  ['How much did I spend on shopping in January 2026?', 'on Shopping from Jan 1, 2026', 'came back'],
  ['What do I spend on food a month?', 'on Groceries and Eating out from Dec 1, 2025', 'no category'],
  ['What were my expenses last month?', 'From May 1, 2026 to May 31, 2026', 'June'],
  ['My spending this year', 'From Jan 1, 2026 to Jun 15, 2026', 'Dec 31'],
  ['How much did I spend on unicorns in 2025?', 'what was spent before is missing', 'nothing'],
  ['Load the "explain-month" skill with skill_get', 'more than in a usual month', 'average'],
])('%s', async (question, said, unsaid) => {
  const answer = (await answerTo(question)).at(-1);
  expect(answer).toContain(said);
  expect(answer).not.toContain(unsaid);
});

it('tells the spending on a category or at a merchant, as the tools count it', async () => {
  const tools = await mintSession(nora);
  const { groups } = await tools.call<{ groups: { label: string; spent: string }[] }>('wealth_spending', {
    anchor: '2026-05-01',
  });
  const { spent } = groups.find(({ label }) => label === 'Groceries')!;
  for (const question of ['How much did I spend on groceries last month?', 'My grocery spending in May'])
    expect((await answerTo(question)).at(-1)).toContain(`**${money(spent, 'EUR')}** on Groceries`);
  expect((await answerTo('What did we spend at Marktkorb since March?')).at(-1)).toMatch(
    /\*\*€.+ at Marktkorb from Mar 1/,
  );
  expect((await answerTo('How much did I spend on yachts?')).at(-1)).toMatch(
    /no category or merchant.*spending on: .*Home/s,
  );
});

it('loads each skill that the Spending page starts, and says that no bank is connected', async () => {
  const texts = readFileSync(
    new URL(import.meta.resolve('@orvelle/i18n/translations/en/shared.json')),
    'utf8',
  );
  const prompts = texts.match(/"[^"\n]*Load the .*skill_get.*"/g)?.map((text) => JSON.parse(text)) ?? [];
  expect(prompts).toHaveLength(5);
  const emil = await signIn(service, 'emil');
  for (const prompt of prompts)
    expect((await answerTo(prompt, emil)).at(-1)).toContain('No bank is connected');
});

it('draws the figures of no other month when it is asked about the last one', async () => {
  const answer = await answerTo('Spent last month?');
  expect(answer.filter((part) => part.startsWith('wealth_spending'))).toHaveLength(1);
  expect(answer.at(-1)).toContain('From May 1, 2026 to May 31, 2026');
});

it('asks for no money back that has come back already', async () => {
  const ask = () => answerTo('Load the "check-mistakes" skill with skill_get');
  expect((await ask()).at(-1)).toMatch(/Schuhhaus Brandt, €89\.95: charged 2 times.*ask for the rest back/);

  const { rows } = await accepted(
    nora.get<TransactionPage>('/wealth/spending/transactions?q=schuhhaus brandt'),
  );
  const { id = '', name } = rows[0]!.merchant!;
  const store = openSpendingStore(service.database);
  const comesBack = async (reference: string, day: string, amount: string, currency: string) => {
    store.addTransactions(HOUSEHOLD_ID, CURRENT.id, [
      {
        ...{ reference, day, amount, currency, kind: 'refunds', status: 'BOOKED', ownMove: false },
        ...{ merchant: { id, name }, counterpartyName: null, description: null },
      },
    ]);
    await readAgain(rows[0]!.id);
    return (await ask()).at(-1);
  };
  const afterPart = await comesBack('part', '2026-06-07', '30', 'EUR');
  expect(afterPart).toMatch(/€30\.00 came back from Schuhhaus Brandt on Jun 7, 2026.*ask for the rest back/);
  const answer = await comesBack('rest', '2026-06-08', '67.02', 'USD');
  expect(answer).toContain('$67.02 came back from Schuhhaus Brandt on Jun 8, 2026');
  expect(answer).not.toContain('ask for the rest back');
});

it('leaves a bank that was disconnected out of every month that it compares', async () => {
  const own = await startService({ now: '2026-05-20', control: true, bankImportMs: 0 });
  const [client, control] = [await signIn(own, 'nora'), controlOf(own)];
  const connectionId = await connectBank(client);
  const explain = async () => {
    const chat = chatOf(own, client);
    await chat.say('Load the "explain-month" skill with skill_get');
    return chat.shown().at(-1)!;
  };
  await control.order('clock', { now: '2026-06-15' });
  await accepted(client.post(`/wealth/banks/connections/${HOUSEHOLD_BANK_ID}/refresh`));
  await accepted(client.delete(`/wealth/banks/connections/${connectionId}?deleteTransactions=false`));
  const [compared, note] = (await explain()).split(/\n+(?=Kustbanken)/);
  expect(note).toMatch(/was last read on May 20, 2026, so this is about the other accounts/);
  await connectBank(client);
  await accepted(client.delete(`/wealth/banks/connections/${connectionId}?deleteTransactions=true`));
  expect(await explain()).toBe(compared);
  await own.close();
});

it('explains no month of which nothing is on record', async () => {
  const { rows } = await accepted(nora.get<TransactionPage>('/wealth/spending/transactions?to=2026-04-30'));
  service.database.sqlite.exec("DELETE FROM bank_transaction WHERE day > '2026-04-30'");
  await readAgain(rows[0]!.id);
  const answer = (await answerTo('Load the "explain-month" skill with skill_get')).at(-1);
  expect(answer).toContain('and none on record from May 1, 2026');
  expect(answer).not.toContain('€0.00');
});

it('says of no month that nothing was spent, only because its bank has sent nothing', async () => {
  const { rows } = await accepted(nora.get<TransactionPage>('/wealth/spending/transactions?to=2026-02-28'));
  service.database.sqlite.exec("DELETE FROM bank_transaction WHERE day LIKE '2026-03%'");
  await readAgain(rows[0]!.id);
  expect((await answerTo('My spending in March 2026')).at(-1)).toBe(
    'No payments are on record from Mar 1, 2026 to Mar 31, 2026.',
  );
  await controlOf(service).order('bank-condition', { condition: 'ended' });
  expect((await answerTo('My spending this year')).at(-1)).toContain(
    'Nordbank (Current account, Rainy-day savings) was last read on Jun 15, 2026',
  );
});
