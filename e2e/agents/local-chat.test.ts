import { globSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { keyed } from '@orvelle/service-standin/tools/test-tools.ts';
import type { Page } from 'playwright-core';
import { expect, it, vi } from 'vitest';
import { chat, chatButton, composer, log, say, untilAtRest } from '../chat/chat-page.ts';
import { hero, portfolioOf, showsNetWorthOf } from '../dashboard/dashboard-page.ts';
import { button, setEventTime } from '../harness/controls.ts';
import { lookAt } from '../harness/look.ts';
import { isRunning } from '../harness/start-runtime.ts';
import { chatWith, openPanel, panel, panelButton } from './panel.ts';
import { startWithCli } from './start-with-cli.ts';

const TO_FRANCS = { tool: 'orvelle__wealth_update_settings', input: { base_currency: 'CHF' } };

const approval = (page: Page) => page.getByRole('dialog', { name: 'Allow this change?' });
const sees = (page: Page, text: string) => log(page).getByText(text).first().waitFor();

it('keeps the books through a CLI: a tool call, a question, and a held change denied and allowed', async () => {
  const { page, cli, client } = await startWithCli();
  const currency = async () => (await portfolioOf(client)).baseCurrency;
  await chatWith(page, 'claude-code');
  const before = await hero(page).textContent();
  const questions = [{ question: 'Which currency?', options: [{ label: 'Francs' }, { label: 'Euros' }] }];
  cli.play(
    {
      tool: 'orvelle__wealth_record',
      input: keyed({ holding_id: 'car', action: 'valuation', amount: 19000 }),
    },
    { tool: 'orvelleLocal__ask_user', input: { questions } },
    TO_FRANCS,
    { until: 'denied' },
    TO_FRANCS,
    { text: 'All is in francs now.' },
  );
  await say(page, 'The car is worth 19,000');
  await sees(page, 'Which currency?');
  await expect.poll(() => hero(page).textContent()).not.toBe(before);
  await showsNetWorthOf(page, client);
  await lookAt(page, 'agents/local-question');
  await chatButton(page, 'Francs').click();

  // Escape answers the question, and does not stop the run behind it.
  await approval(page).waitFor();
  await lookAt(page, 'agents/approval');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
  await approval(page).waitFor({ state: 'detached' });
  await expect.poll(() => cli.starts()[0]?.results[2]).toMatch(/^approval_declined/);
  expect(await currency()).toBe('EUR');
  await sees(page, 'Could not change your settings - you did not allow it');

  // The question may come up over another dialog, which keeps what was typed.
  await button(page, 'Add holding').click();
  await page.getByRole('dialog').waitFor();
  cli.release('denied');
  await approval(page).getByRole('button', { name: 'Allow' }).click();
  await approval(page).waitFor({ state: 'detached' });
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click();
  await sees(page, 'All is in francs now.');
  await untilAtRest(page);
  expect(await currency()).toBe('CHF');
  expect(cli.starts()[0]?.results[1]).toContain('Francs');
  await expect.poll(() => hero(page).textContent()).toContain('CHF');
  await lookAt(page, 'agents/local-turn');

  await panelButton(page, /^Conversations/)
    .getByText('A fitting title')
    .waitFor();
  expect(cli.starts('title')).toHaveLength(1);
});

it('sends no half-written message for a second Enter on "Allow"', async () => {
  const { page, cli } = await startWithCli();
  await chatWith(page, 'claude-code');
  cli.play(TO_FRANCS, { text: 'All is in francs now.' });
  await say(page, 'Francs, please');
  await composer(page).pressSequentially('And the car');
  await button(page, 'Allow').click({ trial: true });
  await setEventTime(page, 1_000_000);
  await button(page, 'Allow').press('Enter');
  await page.locator('textarea:focus').waitFor();
  await page.keyboard.press('Enter');
  await sees(page, 'All is in francs now.');
  expect(await composer(page).inputValue()).toBe('And the car');
});

it('sends attached files, and allows a long change only once it has been read to its end', async () => {
  const { page, cli } = await startWithCli();
  await chatWith(page, 'claude-code');
  await page.setViewportSize({ width: 800, height: 480 });
  const input = { ...TO_FRANCS.input, update_period: { holding: 'car', days: 30 } };
  cli.play({ ...TO_FRANCS, input }, { text: 'Changed' });
  await chat(page)
    .locator('input[type=file]')
    .setInputFiles([
      { name: 'deed.pdf', mimeType: 'application/pdf', buffer: Buffer.from('%PDF-1.4') },
      { name: 'bank.ods', mimeType: 'application/octet-stream', buffer: Buffer.from([80, 75, 0, 255]) },
    ]);
  await chat(page).getByText('bank.ods').waitFor();
  await say(page, 'Francs, please');
  const hint = approval(page).getByText('Scroll to the end of the change to allow it.');
  await hint.waitFor();
  await page.waitForTimeout(1200);
  expect(await button(page, 'Allow').isDisabled()).toBe(true);
  await lookAt(page, 'agents/approval-long');
  await page.keyboard.press('End');
  await hint.waitFor({ state: 'detached' });
  await button(page, 'Allow').click();
  await sees(page, 'Changed');
  await sees(page, 'so it was left out');
  expect(cli.starts()[0]?.files).toEqual(['application/pdf']);
});

it('goes on after Stop, after a reload in mid-turn, and after the runtime was killed', async () => {
  const { page, cli, dataFolder } = await startWithCli();
  async function killRuntime() {
    const record = readFileSync(join(dataFolder, 'agent-runtime/runtime/runtime.pid'), 'utf8');
    const { pid } = JSON.parse(record);
    process.kill(pid, 'SIGKILL');
    // A message fails that is sent before the host knows. A dead process stays listed until its parent, the host, has
    // collected its exit code.
    await vi.waitFor(() => expect(() => process.kill(pid, 0)).toThrow('ESRCH'), 120_000);
  }
  const storedChats = () =>
    globSync('agent-runtime/**/*.json', { cwd: dataFolder })
      .map((file) => readFileSync(join(dataFolder, file), 'utf8'))
      .join();
  const count = (text: string) => log(page).getByText(text, { exact: true }).count();
  async function begin(prompt: string, ...steps: Parameters<typeof cli.play>) {
    cli.play({ text: `Working on ${prompt}. ` }, ...steps);
    await say(page, prompt);
    await sees(page, `Working on ${prompt}.`);
  }
  /** After Stop, the CLI repeats what it was told of that ahead of the prompt. */
  async function echoes(prompt: string) {
    await log(page)
      .getByText(new RegExp(`You said:.*${prompt}|^${prompt}$`))
      .nth(1)
      .waitFor();
    await untilAtRest(page);
  }
  async function answers(prompt: string) {
    await say(page, prompt);
    await echoes(prompt);
  }
  await chatWith(page, 'claude-code');

  await begin('one', { hang: true });
  await chatButton(page, 'Stop').click();
  await answers('two');
  expect(isRunning(cli.starts()[0]!.pid)).toBe(false);

  // The runtime finishes the answer, and its copy replaces the one that the window has stored.
  await begin('three', { until: 'reloaded' }, { text: 'Finished alone.' });
  await expect.poll(storedChats).toMatch(/"three".*"interrupted"/s);
  await page.reload();
  await sees(page, 'Interrupted');
  cli.release('reloaded');
  await expect.poll(() => isRunning(cli.starts()[2]!.pid)).toBe(false);
  await answers('four');

  await begin('five', { hang: true });
  await page.reload();
  await sees(page, 'Finished alone.');
  expect([await count('one'), await count('three')]).toEqual([1, 1]);
  await say(page, 'six');
  await panelButton(page, 'Stop it and send').waitFor();
  await lookAt(page, 'agents/local-conflict');
  await panelButton(page, 'Stop it and send').click();
  await echoes('six');
  expect(cli.starts().at(-1)?.prompt).toContain('You said: "Working on five. "');

  // The text is looked for first, since the dialog hides the rest of the page from assistive technology.
  await begin('seven', { until: 'seen' }, TO_FRANCS);
  cli.release('seen');
  await approval(page).waitFor();
  await killRuntime();
  await approval(page).waitFor({ state: 'detached' });
  await panel(page).getByRole('alert').getByText('The connection was lost').waitFor();
  await lookAt(page, 'agents/local-killed');
  await answers('eight');
  await killRuntime();
  await answers('nine');
});

it('moves a chat to a CLI and back, with its pictures made small', async () => {
  const { page, cli, client, dataFolder } = await startWithCli();
  const threads = async () => (await client.get<{ threads: unknown[] }>('/ai/threads')).body.threads.length;
  async function pick(current: RegExp, provider: RegExp) {
    await chat(page).getByRole('button', { name: current }).click();
    const picker = page.getByRole('dialog');
    await picker.getByText(provider).first().click();
    await picker.getByRole('button', { name: 'Use model', exact: true }).click();
    await picker.waitFor({ state: 'detached' });
  }
  await openPanel(page, 'Terminal');
  await panelButton(page, 'Connect').first().click();
  await button(page, 'Done').click();
  await page.reload();
  await panelButton(page, 'Chat').click();
  const stored = await threads();
  const photo = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1000, height: 800 });
    const pixels = new ImageData(1000, 800);
    for (let at = 0; at < pixels.data.length; at++)
      pixels.data[at] = at % 4 === 3 ? 255 : Math.random() * 255;
    canvas.getContext('2d')?.putImageData(pixels, 0, 0);
    return canvas.toDataURL('image/jpeg').split(',')[1] ?? '';
  });
  await chat(page)
    .locator('input[type=file]')
    .setInputFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: Buffer.from(photo, 'base64') });
  await chat(page).getByRole('img', { name: 'photo.jpg' }).waitFor();
  await say(page, 'What is my net worth?');
  await expect.poll(threads).toBe(stored + 1);
  await untilAtRest(page);

  await pick(/Orvelle|GLM/i, /Claude Code/);
  await expect.poll(threads).toBe(stored);
  cli.play({ text: 'From the CLI' });
  await say(page, 'And now?');
  await sees(page, 'From the CLI');
  await untilAtRest(page);
  expect(cli.starts()[0]?.prompt).toMatch(/What is my net worth\?.*And now\?/s);
  const [file = ''] = globSync('agent-runtime/**/*.chat.json', { cwd: dataFolder });
  expect(photo.length).toBeGreaterThan(200_000);
  expect(statSync(join(dataFolder, file)).size).toBeLessThan(100_000);
  const fullSizePictures = () => page.evaluate(countFullSizePictures);
  expect(await fullSizePictures()).toBe(1);

  // Orvelle's assistant gets only a summary, so nothing would ever delete the picture after this.
  await pick(/Claude|Default|Sonnet|Opus/, /Orvelle/);
  await expect.poll(threads).toBe(stored + 1);
  await sees(page, 'From the CLI');
  await expect.poll(fullSizePictures).toBe(0);

  await pick(/Orvelle|GLM/i, /Claude Code/);
  await expect.poll(threads).toBe(stored);
  expect(await fullSizePictures()).toBe(1);
  await page.reload();
  await untilAtRest(page);
  await button(page, /^Conversations/).click();
  const remove = page.getByRole('dialog').getByRole('button', { name: 'Delete' }).first();
  await remove.press('Enter');
  await page.getByText('Delete this chat?').waitFor();
  await remove.press('Enter');
  await expect.poll(fullSizePictures).toBe(0);
});

/** Runs in the page. */
const countFullSizePictures = () =>
  new Promise<number>((resolve, reject) => {
    const opening = indexedDB.open('kstru-chat-image-originals');
    opening.onerror = reject;
    opening.onsuccess = () => {
      const listing = opening.result.transaction('originals').objectStore('originals').getAllKeys();
      listing.onsuccess = () => {
        // The browser's files hold a deleted key for long.
        if (listing.result.join().includes('data:')) reject(new Error('A key holds the picture'));
        resolve(listing.result.length);
      };
    };
  });
