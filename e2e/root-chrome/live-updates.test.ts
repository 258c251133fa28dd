import { signIn } from '@orvelle/service-standin/test-client.ts';
import { expect, it, onTestFinished } from 'vitest';
import { launchSignedIn } from '../launch-signed-in.ts';
import { soon } from '../shell/frame.ts';

it('shows what another device changes for as long as someone is signed in', async () => {
  const { page, service, control, close } = await launchSignedIn('nora', { liveTiming: { gatherMs: 0 } });
  onTestFinished(close);
  const openStreams = async () => (await control.state()).openStreams;
  const netWorth = page.locator('[data-slot="net-worth"]').first();
  const before = await netWorth.innerText();
  await soon(openStreams).toBe(1);

  const jonas = await signIn(service, 'jonas');
  const { body } = await jonas.get<{ items: { id: string; name: string }[] }>(
    '/wealth/holdings?status=ACTIVE&limit=50',
  );
  const coins = body.items.find(({ name }) => name === 'Gold coins');
  expect(
    (await jonas.post(`/wealth/holdings/${coins?.id}/archive`, { idempotencyKey: crypto.randomUUID() }))
      .status,
  ).toBe(200);
  await soon(() => netWorth.innerText()).not.toBe(before);

  await page.getByRole('button', { name: /Nora Lindqvist/ }).click();
  await page.getByRole('menuitem', { name: 'Sign out' }).click();
  await soon(openStreams).toBe(0);
});
