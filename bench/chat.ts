import { setTimeout as delay } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import {
  composer,
  connectVendor,
  log,
  say,
  storeConversation,
  untilAtRest,
  untilReady,
} from '../e2e/chat/chat-page.ts';
import { launchSignedIn } from '../e2e/harness/launch-signed-in.ts';
import { settled } from '../e2e/harness/look.ts';
import { report } from './benchmark.ts';

const LONG = 500;
const SHORT = 10;
const PRESSES = 40;
const TOKENS = 30;
/** Longer than the pause between two updates of a streamed text, so that each token is drawn by itself. */
const TOKEN_GAP_MS = 100;
/** One read of the payments is 23 KB. */
const READS = 9;
const SHORT_ANSWER = 300;

const rail = (page: Page) => page.getByRole('navigation', { name: 'Conversations' });
const titleOf = (turns: number) => `turns-${turns}`;

async function openEmpty(page: Page) {
  await rail(page).getByRole('button', { name: 'New chat', exact: true }).first().click();
  await log(page).waitFor({ state: 'detached' });
  await settled(page);
}

/**
 * The time from the click to the frame that shows the newest message. Returns once all messages are drawn.
 */
async function open(page: Page, turns: number) {
  await openEmpty(page);
  const row = rail(page).getByRole('button', { name: new RegExp(`^${titleOf(turns)}\\b`) });
  const ms = await row.evaluate(async (button: HTMLElement) => {
    const startedAt = performance.now();
    button.click();
    do await new Promise(requestAnimationFrame);
    while (!document.querySelector('[data-turn]'));
    await new Promise((resolve) => setTimeout(resolve));
    return performance.now() - startedAt;
  });
  await untilAtRest(page);
  await settled(page);
  return ms;
}

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** In microseconds of the thread's own time. */
  tdur?: number;
  args: { name?: string };
}

/** The longest task of a page during the action. */
async function longestTaskMs(page: Page, action: () => Promise<unknown>) {
  const browser = page.context().browser()!;
  await browser.startTracing(page, { categories: ['toplevel'] });
  await action();
  const trace = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] };
  const threadOf = ({ pid, tid }: TraceEvent) => `${pid}:${tid}`;
  const mainThreads = trace.traceEvents.filter(({ args }) => args.name === 'CrRendererMain').map(threadOf);
  const tasks = trace.traceEvents.filter(
    (event) => event.name.endsWith('RunTask') && mainThreads.includes(threadOf(event)),
  );
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000;
}

export async function reportChat() {
  const app = await launchSignedIn('nora');
  const { page } = app;
  await page.setViewportSize({ width: 1280, height: 820 });
  const vendor = await connectVendor(app);
  for (const turns of [LONG, SHORT])
    await storeConversation(app.client, titleOf(turns), turns, vendor.modelKey);
  await page.reload();
  await page.getByRole('link', { name: 'Chat', exact: true }).click();
  await untilReady(page);

  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  /** The time that the page itself has worked: script, style, layout and paint. */
  async function workMs(action: () => Promise<unknown>) {
    const spent = async () =>
      (await devtools.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'TaskDuration')!
        .value;
    const before = await spent();
    await action();
    return ((await spent()) - before) * 1000;
  }

  async function pressMs() {
    await composer(page).focus();
    const ms = await workMs(() => page.keyboard.type('a'.repeat(PRESSES), { delay: 30 }));
    await composer(page).clear();
    return ms / PRESSES;
  }

  async function tokenMs() {
    const gates = Array.from({ length: TOKENS + 1 }, () => Promise.withResolvers<void>());
    const opening = crypto.randomUUID();
    vendor.script([`${opening} `, ...gates.flatMap(({ promise }) => [{ until: promise }, 'word '])]);
    await say(page, 'Go on');
    await log(page).getByText(opening).waitFor();
    await delay(1000);
    const ms = await workMs(async () => {
      for (const gate of gates.slice(0, TOKENS)) await delay(TOKEN_GAP_MS, gate.resolve());
    });
    gates[TOKENS]!.resolve();
    await untilAtRest(page);
    return ms / TOKENS;
  }

  /** The words of the answer arrive in one go, as they do behind a slow connection. */
  async function answerMs(reads: number) {
    await openEmpty(page);
    const gate = Promise.withResolvers<void>();
    const opening = crypto.randomUUID();
    const words = Array.from({ length: SHORT_ANSWER }, () => 'word ');
    const calls = Array.from({ length: reads }, () => ({ call: 'wealth_transactions', input: {} }));
    if (reads > 0) vendor.script(calls);
    vendor.script([`${opening} `, { until: gate.promise }, ...words]);
    await say(page, 'Explain a month');
    await log(page).getByText(opening).waitFor();
    await delay(1000);
    return longestTaskMs(page, async () => {
      gate.resolve();
      await untilAtRest(page);
    });
  }

  await report({
    name: 'The longest task while a short answer arrives',
    target: 2,
    runs: 5,
    subject: { name: 'after 200 KB of tool results', measureMs: () => answerMs(READS) },
    reference: { name: 'after none', measureMs: () => answerMs(0) },
  });
  await report({
    name: `Opening a conversation of ${LONG} turns`,
    target: 2,
    runs: 5,
    subject: { name: 'until its newest are drawn', measureMs: () => open(page, LONG) },
    reference: { name: `one of ${SHORT}`, measureMs: () => open(page, SHORT) },
  });
  for (const [name, measure] of [
    ['A key press in the composer', pressMs],
    ['A streamed token', tokenMs],
  ] as const) {
    await report({
      name,
      target: 1.5,
      runs: 3,
      subject: { name: `after ${LONG} turns`, measureMs: () => open(page, LONG).then(measure) },
      reference: { name: 'in an empty conversation', measureMs: () => openEmpty(page).then(measure) },
    });
  }
  await app.close();
  await vendor.close();
}
