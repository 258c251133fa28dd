import { expect, it, onTestFinished } from 'vitest';
import { hero, NOW } from '../dashboard/dashboard-page.ts';
import { button, start } from '../harness/controls.ts';
import { lookAt, lookAtBothSizes } from '../harness/look.ts';
import { chat, chatButton, composer, connectVendor, log, say, untilAtRest } from './chat-page.ts';

const ANSWER = `On yesterday's figures, overpaying comes out **€140.00 a year** ahead of saving:

| €20,000 into | Rate | Per year |
| --- | --: | --: |
| Mortgage | 3.4% | €680.00 |
| Rainy-day savings | 2.7% | €540.00 |`;

const row = (cell: string) => `|${` ${cell} |`.repeat(9)}`;
const LONG_ANSWER = [
  `${'The mortgage costs more than the savings earn. '.repeat(50)}\n\n`.repeat(10),
  '## What to do\n\n1. Keep three months at hand\n   - in `Rainy-day savings`\n2. Ask [the bank](https://bank.example)',
  '> This is general information.',
  '```\n20000 * (0.034 - 0.027)\n```',
  [row('A year of the loan'), row('--:'), row('€12,000.00')].join('\n'),
].join('\n\n');

async function startInChat() {
  const app = await start('nora', { now: NOW });
  const vendor = await connectVendor(app, 12_000);
  onTestFinished(vendor.close);
  await hero(app.page).waitFor();
  app.goTo('/chat');
  return { page: app.page, vendor };
}

it('draws a turn at work, and goes on with the option that is chosen', async () => {
  const { page, vendor } = await startInChat();
  const options = ['Within a year', 'In two to five years', 'Not before we retire'].map((label) => ({
    label,
  }));
  vendor.script(
    [
      { reasoning: 'Overpaying earns the mortgage rate without risk, but the money is then locked in.' },
      { call: 'wealth_search', input: { query: 'mortgage' } },
      { call: 'wealth_get', input: { holding: 'Nordbank' } },
    ],
    [ANSWER, { call: 'ask_user', input: { question: 'How soon might you need this money again?', options } }],
    ['Then keep it in savings.'],
  );
  await say(page, 'We have €20,000 to spare. Should we overpay the mortgage?');
  await chatButton(page, 'Within a year').waitFor();
  await untilAtRest(page);
  await log(page)
    .getByRole('button', { name: /^Thought/ })
    .click();
  await log(page).locator('[data-slot=tool-call] button').nth(1).click();
  await page.setViewportSize({ width: 1280, height: 1190 });
  await lookAt(page, 'chat/working-full');

  await chatButton(page, 'Within a year').click();
  await log(page).getByText('Then keep it in savings.').waitFor();
});

it('draws a queue and a long answer, on the page and in the panel, and keeps what is wide inside it', async () => {
  const { page, vendor } = await startInChat();
  const begin = Promise.withResolvers<void>();
  vendor.script([{ until: begin.promise }, LONG_ANSWER]);
  await say(page, 'Should we overpay the mortgage?');
  await chatButton(page, 'Stop').waitFor();
  await say(page, 'And if we split it half and half?');
  await chat(page)
    .locator('input[type=file]')
    .setInputFiles([
      { name: 'Pension statement Q4.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.7') },
      { name: 'screen.png', mimeType: 'image/png', buffer: await page.screenshot() },
    ]);
  await chat(page).getByRole('img', { name: 'screen.png' }).waitFor();
  await lookAtBothSizes(page, 'chat/queued');
  await chatButton(page, 'Remove queued message').click();
  begin.resolve();
  await log(page).getByText('€12,000.00').first().waitFor();
  await untilAtRest(page);
  await expect
    .poll(() => log(page).evaluate((view) => view.scrollHeight - view.scrollTop - view.clientHeight))
    .toBeLessThan(3);
  await lookAt(page, 'chat/long-answer');

  await composer(page).press('Enter');
  await log(page).getByText('Fine.').waitFor();
  await chatButton(page, 'View image').click();
  await lookAt(page, 'chat/lightbox');
  await page.keyboard.press('Escape');

  await button(page, 'Open panel').click();
  await page.getByRole('complementary', { name: 'Chat' }).getByText('Fine.').waitFor();
  await composer(page).fill('/');
  await lookAtBothSizes(page, 'chat/panel-wide-table');
  await page.setViewportSize({ width: 800, height: 560 });
  await expect.poll(() => log(page).evaluate((view) => view.scrollWidth - view.clientWidth)).toBe(0);
  await button(page, 'Conversations').click();
  await lookAt(page, 'chat/panel-switcher');
});

it('draws a failure with its way out, a long one, and a note', async () => {
  const { page, goTo, control, client } = await start('nora', { now: NOW });
  await hero(page).waitFor();
  goTo('/chat');
  const { models } = (await client.get<{ models: { key: string }[] }>('/ai/models')).body;
  await control.order('chat', { fallbackModel: models[0]?.key });
  await say(page, 'what am I worth');
  await page.getByRole('alert').getByText('Your model was unavailable').waitFor();
  await untilAtRest(page);
  await lookAtBothSizes(page, 'chat/notice-fallback');

  const error =
    'The vendor has refused this key. See https://vendor.example/settings/keys?account=0123456789 for more.';
  await control.fault({ path: '/ai/chat', effect: 'refuse', status: 400, body: { error } });
  await say(page, 'and now?');
  await page
    .getByRole('alert')
    .getByRole('button', { name: /vendor\.example/ })
    .waitFor();
  await lookAtBothSizes(page, 'chat/notice-sentence');

  await control.order('empty-balance', { person: 'nora' });
  await button(page, 'Open panel').click();
  await page.getByRole('complementary', { name: 'Chat' }).getByRole('log').waitFor();
  await say(page, 'what am I worth');
  await page.getByRole('alert').getByRole('button', { name: 'Add funds' }).waitFor();
  await lookAtBothSizes(page, 'chat/notice-credits');
});
