import { keyed } from '@orvelle/service-standin/tools/test-tools.ts';
import { booksOf } from '@orvelle/service-standin/wealth/test-books.ts';
import { expect, it } from 'vitest';
import { chatWith } from '../agents/panel.ts';
import { log, say, untilAtRest } from '../chat/chat-page.ts';
import { hero, NOW, showsNetWorthOf } from '../dashboard/dashboard-page.ts';
import { start } from '../harness/controls.ts';
import { machineWithRealCli } from './real-cli.ts';

it('changes the dashboard through a real CLI, from what is typed in the chat', async () => {
  const { machine, model } = await machineWithRealCli('claude-code');
  const { page, client } = await start('nora', { machine, now: NOW });
  page.setDefaultTimeout(0); // the test's own limit is enough
  await chatWith(page, 'claude-code');
  await showsNetWorthOf(page, client);
  const before = await hero(page).textContent();

  const input = keyed({ holding_id: 'car', action: 'valuation', amount: 19000 });
  model.play({ tool: 'orvelle__wealth_record', input }, { text: 'The car now stands at 19,000.' });
  await say(page, 'The car is worth 19,000');
  await log(page).getByText('The car now stands at 19,000.').waitFor();
  await untilAtRest(page);

  expect(await log(page).innerText()).toContain('Recorded the change');
  expect((await booksOf(client).detail('car')).value.native).toBe('19000');
  await showsNetWorthOf(page, client);
  expect(await hero(page).textContent()).not.toBe(before);
});
