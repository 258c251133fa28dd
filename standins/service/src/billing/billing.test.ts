import { afterAll, expect, it } from 'vitest';
import { startService } from '../service.ts';
import { controlOf, signIn } from '../test-client.ts';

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
