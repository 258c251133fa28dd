import { type DecimalString, dec } from '@orvelle/wealth/decimal.ts';
import { afterAll, expect, it, onTestFinished } from 'vitest';
import { chatOf } from '../assistant/test-chat.ts';
import { startService } from '../service.ts';
import { controlOf, exchange, signIn, type TestClient } from '../test-client.ts';
import { openCredits } from './credits.ts';
import { checkOut, openCheckout } from './test-checkout.ts';

const service = await startService({ control: true, now: '2026-03-01T10:00:00Z' });
const control = controlOf(service);
afterAll(service.close);

it('sums the payer’s credits, and lets the plan’s part lapse with its period', async () => {
  const nora = await signIn(service);
  expect((await nora.get('/billing/status')).body).toEqual({
    entityId: 'nora',
    credits: '24.176386',
    planCredits: '4.176386',
    planExpiresAt: '2026-03-19T00:00:00.000Z',
    fundedBy: null,
    isActive: true,
    hasCredits: true,
  });
  await control.order('clock', { now: '2026-03-19' });
  await control.order('credit', { person: 'nora', amount: '-20.1' });
  expect((await nora.get('/billing/status')).body).toMatchObject({
    credits: '-0.1',
    planCredits: '0',
    planExpiresAt: null,
    hasCredits: false,
  });
});

it('withholds the owner’s balance from a member', async () => {
  const maja = await signIn(service, 'maja');
  expect((await maja.get('/billing/status')).body).toMatchObject({
    credits: null,
    planCredits: null,
    fundedBy: { userId: 'nora', name: 'Nora Lindqvist' },
  });
  await maja.switchTo(null);
  expect((await maja.get('/billing/status')).body).toMatchObject({ credits: '0.42', fundedBy: null });
});

it('draws on a plan before what was bought, so that its lapse takes nothing twice', () => {
  const credits = openCredits(service);
  const occasion = { source: 'system', description: 'Test' } as const;
  service.clock.set('2026-04-01');
  credits.book('olga', { ...occasion, type: 'credit_purchase', amount: '10' });
  credits.book('olga', { ...occasion, type: 'recurring_credits', amount: '1', expiresAt: '2026-05-01' });
  for (const size of ['0.6', '0.6', '0.6'])
    credits.draw('olga', dec(size), { ...occasion, type: 'credit_usage', costUsd: '0.5' });

  const debits = credits.entriesOf('olga').slice(2);
  expect(debits.map(({ amount, creditsAfter, costUsd }) => [amount, creditsAfter, costUsd])).toEqual([
    ['-0.6', '10.4', '0.5'],
    ['-0.4', '10', '0.5'],
    ['-0.2', '9.8', '0'],
    ['-0.6', '9.2', '0.5'],
  ]);
  service.clock.set('2026-05-02');
  expect(credits.balanceOf('olga').total.toString()).toBe('9.2');
});

interface Line {
  id: string;
  type: string;
  description: string;
  amount: DecimalString;
  creditsAfter: DecimalString;
  stripeInvoiceId: string | null;
  run?: { title: string | null; stepCount: number };
}

const historyOf = async (client: TestClient, query = 'limit=100') =>
  (await client.get<{ logs: Line[]; total: number }>(`/billing/history?${query}`)).body;

async function ownService() {
  const own = await startService({ control: true, now: '2026-03-01T10:00:00Z' });
  onTestFinished(own.close);
  return { own, nora: await signIn(own), order: controlOf(own).order };
}

it('forgets an entry whose transaction was rolled back, also one that it had counted', () => {
  const credits = openCredits(service);
  const gift = { type: 'credit_adjustment', source: 'admin', description: 'Gift' } as const;
  const failing = () => {
    credits.book('rolled-back', { ...gift, amount: '5' });
    credits.balanceOf('rolled-back');
    throw new Error('The disk is full.');
  };
  expect(() => service.database.transaction(failing)).toThrow();
  credits.book('rolled-back', { ...gift, amount: '2' });
  expect(credits.balanceOf('rolled-back').total.toFixed()).toBe('2');
});

it('has a history whose every line leads from one balance to the next, also over a plan’s end', async () => {
  const { own, nora, order } = await ownService();
  async function expectToAddUp() {
    const { logs } = await historyOf(nora);
    expect((await nora.get('/billing/user-status')).body).toEqual({ credits: logs[0]!.creditsAfter });
    const before = logs.map(({ amount, creditsAfter }) => dec(creditsAfter).minus(amount).toString());
    expect(before).toEqual([...logs.slice(1).map(({ creditsAfter }) => creditsAfter), '0']);
  }

  await expectToAddUp();
  await checkOut(own, { person: 'nora', amount: '10' });
  await order('credit', { person: 'nora', amount: '-1.5' });
  await expectToAddUp();
  await order('clock', { now: '2026-03-20' });
  await expectToAddUp();
  await order('credit', { person: 'nora', amount: '1' });
  await expectToAddUp();
});

it('folds runs before it pages and filters, and keeps the title of a member’s chat from the owner', async () => {
  const { own, nora } = await ownService();
  const { logs, total } = await historyOf(nora);
  expect(total).toBeGreaterThan(25);
  expect(await historyOf(nora, 'limit=2&offset=1')).toEqual({ logs: logs.slice(1, 3), total });
  expect(logs[1]).toMatchObject({ amount: '-0.21', run: { stepCount: 3 }, steps: { length: 3 } });
  expect(await historyOf(nora, 'type=credit_purchase')).toMatchObject({ logs: [{ amount: '20' }], total: 1 });

  const jonas = await signIn(own, 'jonas');
  for (const asker of [nora, jonas]) await chatOf(own, asker).say('What am I worth?');
  own.database.sqlite.exec('UPDATE ai_thread SET title = user_id');
  const runs = (await historyOf(nora)).logs.flatMap(({ run }) => run ?? []);
  expect(runs).toHaveLength(logs.filter(({ run }) => run).length + 2);
  expect(runs.slice(0, 2).map(({ title }) => title)).toEqual([null, 'nora']);
  expect(await historyOf(jonas)).toEqual({ logs: [], total: 0 });
});

it('books a checkout once, however often its form is sent, and leads back by the link', async () => {
  const { own } = await ownService();
  const emil = await signIn(own, 'emil');
  const link = (checkout: string) => `orvelle://settings/billing?checkout=${checkout}`;
  expect(await checkOut(own, { person: 'emil', decision: 'cancel' })).toBe(link('cancelled'));

  const send = await openCheckout(own);
  for (const decision of ['pay', 'pay', 'cancel'] as const)
    expect(await send({ person: 'emil', amount: '25', decision })).toBe(link('success'));
  expect((await emil.get('/billing/user-status')).body).toEqual({ credits: '27' });
  expect(
    own.database.sqlite.prepare("SELECT actorId FROM audit_entry WHERE action LIKE 'billing.%'").all(),
  ).toContainEqual({ actorId: 'emil' });

  const fromElsewhere = new URLSearchParams({
    invoice: `in_${'0'.repeat(32)}`,
    person: 'emil',
    amount: '5',
    decision: 'pay',
  });
  const headers = { origin: 'https://elsewhere.example' };
  expect((await exchange(`${own.origin}/settings/billing`, 'POST', fromElsewhere, headers)).status).toBe(403);
});

it('gives an invoice only to its buyer', async () => {
  const { own, nora } = await ownService();
  const { logs } = await historyOf(nora);
  const path = `/billing/invoice/${logs.find(({ stripeInvoiceId }) => stripeInvoiceId)!.id}`;
  const { body } = await nora.get<{ url: string }>(path);
  expect((await exchange(body.url)).body).toContain('$20.00');

  const refusals = [
    (await signIn(own, 'jonas')).get(path),
    nora.get(`/billing/invoice/${logs[0]!.id}`),
    exchange(body.url.slice(0, -1)),
  ];
  expect((await Promise.all(refusals)).map(({ status }) => status)).toEqual([404, 404, 404]);
});
