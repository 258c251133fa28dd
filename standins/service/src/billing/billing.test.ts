import { dec } from '@orvelle/wealth/decimal.ts';
import { afterAll, expect, it } from 'vitest';
import { startService } from '../service.ts';
import { controlOf, signIn } from '../test-client.ts';
import { openCredits } from './credits.ts';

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
