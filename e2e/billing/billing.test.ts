import { checkOut } from '@orvelle/service-standin/billing/test-checkout.ts';
import { formatCreditBalance } from '@orvelle/utils/helpers/credits.ts';
import { expect, it } from 'vitest';
import { log, say, untilAtRest } from '../chat/chat-page.ts';
import { button, card, start } from '../harness/controls.ts';
import { lookAtBothSizes } from '../harness/look.ts';

it('shows one balance in the pill, the page and the history after a chat, a purchase and an adjustment', async () => {
  const { page, goTo, act, service, control, client } = await start('nora', { hasMovingPointer: true });
  const newestLine = page.getByRole('row').nth(1);

  async function expectEverywhere(balance: string, line: RegExp) {
    const { body } = await client.get<{ credits: string }>('/billing/user-status');
    expect(formatCreditBalance(body.credits)).toBe(balance);
    goTo('/settings/billing');
    await card(page, 'Balance').getByText(balance).waitFor();
    await button(page, `Balance ${balance}`).waitFor();
    await page.getByRole('link', { name: 'See all' }).click();
    await newestLine.filter({ hasText: line }).getByRole('cell', { name: balance, exact: true }).waitFor();
  }

  await expectEverywhere('$24.18', /Chat title/);
  await button(page, 'Chat - 3 steps').first().click();
  await lookAtBothSizes(page, 'billing/history');

  // The balance is so close to the next cent that the price of one question shows.
  await control.order('credit', { person: 'nora', amount: '-0.001' });
  goTo('/chat');
  await say(page, 'What am I worth?');
  await log(page).getByText(/€/).first().waitFor();
  await untilAtRest(page);
  await expectEverywhere('$24.17', /Chat/);
  await button(page, /^Chat: .* - 2 steps$/).waitFor();

  goTo('/settings/billing');
  act('open-url', await checkOut(service, { person: 'nora', amount: '25' }));
  await page.getByText('Payment successful!').waitFor();
  await button(page, 'Balance $49.17').waitFor();
  await lookAtBothSizes(page, 'billing/page');
  await expectEverywhere('$49.17', /Funds added.*\+\$25\.00/);

  await control.order('credit', { person: 'nora', amount: '-1' });
  await expectEverywhere('$48.17', /Adjustment.*-\$1\.00/);
});

it('shows a member who pays, beside their own balance', async () => {
  const { page, goTo } = await start('maja', {
    prepare: ({ control }) => control.order('empty-balance', { person: 'nora' }),
  });
  goTo('/settings/billing?checkout=cancelled');
  await card(page, 'Your account').getByText('$0.42').waitFor();
  await lookAtBothSizes(page, 'billing/owner-funded');
});
