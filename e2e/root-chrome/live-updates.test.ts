import { signIn } from '@orvelle/service-standin/test-client.ts';
import { expect, it } from 'vitest';
import { signOut, start } from '../harness/controls.ts';

it('shows what another device changes for as long as someone is signed in', async () => {
  const { page, service, control } = await start('nora', { liveTiming: { gatherMs: 0 } });
  const openStreams = async () => (await control.state()).openStreams;
  const netWorth = page.locator('[data-slot="net-worth"]').first();
  const before = await netWorth.innerText();
  await expect.poll(openStreams).toBe(1);

  const jonas = await signIn(service, 'jonas');
  const { body } = await jonas.get<{ items: { id: string; name: string }[] }>(
    '/wealth/holdings?status=ACTIVE&limit=50',
  );
  const coins = body.items.find(({ name }) => name === 'Gold coins');
  expect(
    (await jonas.post(`/wealth/holdings/${coins?.id}/archive`, { idempotencyKey: crypto.randomUUID() }))
      .status,
  ).toBe(200);
  await expect.poll(() => netWorth.innerText()).not.toBe(before);

  await signOut(page, 'Nora Lindqvist');
  await expect.poll(openStreams).toBe(0);
});
