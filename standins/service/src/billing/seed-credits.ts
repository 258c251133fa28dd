import { config } from '@orvelle/config/app-config.ts';
import { DAY_MS } from '@orvelle/wealth/calendar.ts';
import { type Dec, type DecimalString, dec, toDecimalString } from '@orvelle/wealth/decimal.ts';
import type { Clock } from '../clock.ts';
import { people } from '../people.ts';
import type { Credits } from './credits.ts';
import { purchaseOf } from './purchase.ts';

const STEP_MS = 23_000;
const COST_SHARE = '0.8';
const TOKENS_A_CREDIT = 80_000;

/** The prices of each run's steps. The earlier runs use up Nora's first $3, to the last digit. */
const EARLIER_RUNS = [
  ['0.04', '0.11', '0.06'],
  ['0.03'],
  ['0.08', '0.12'],
  ['0.05', '0.09', '0.14', '0.07', '0.02'],
  ['0.13', '0.04'],
  ['0.06'],
  ['0.1', '0.08', '0.05'],
  ['0.07', '0.16'],
  ['0.02', '0.05', '0.11', '0.09'],
  ['0.12'],
  ['0.03', '0.06'],
  ['0.09', '0.15', '0.04'],
  ['0.05'],
  ['0.11', '0.07'],
  ['0.04', '0.08', '0.1'],
  ['0.06', '0.03'],
  ['0.2'],
];
const RUNS_ON_THE_PLAN = [
  ['0.03', '0.05'],
  ['0.03'],
  ['0.04', '0.09', '0.12', '0.06', '0.03'],
  ['0.08357', '0.08'],
  ['0.04', '0.11', '0.06'],
];
const TITLE_PRICE = '0.000044';

export function seedCredits(credits: Credits, clock: Clock) {
  const inDays = (days: number, laterMs = 0) =>
    new Date(Date.parse(clock.today()) + days * DAY_MS + laterMs).toISOString();

  const buy = (userId: string, amount: DecimalString, day = -20) =>
    credits.book(userId, { ...purchaseOf(amount), createdAt: inDays(day) });
  const welcome = (userId: string, amount: DecimalString, day = -20) =>
    credits.book(userId, {
      type: 'credit_adjustment',
      source: 'system',
      description: `Starting allowance from ${config.siteName}`,
      amount,
      createdAt: inDays(day),
    });

  function use(price: Dec, createdAt: string, feature: string, runId: string | null = null) {
    const tokensIn = price.times(TOKENS_A_CREDIT).ceil();
    credits.draw(people.nora.id, price, {
      type: 'credit_usage',
      source: 'system',
      description: `AI usage: ${config.ai.defaults.model} (${tokensIn} in / ${tokensIn.div(15).ceil()} out)`,
      category: 'ai',
      costUsd: toDecimalString(price.times(COST_SHARE)),
      feature,
      runId,
      createdAt,
    });
  }

  /** One run on every second day, each at an hour of its own. */
  function chat(runs: string[][], firstDay: number) {
    for (const [index, prices] of runs.entries()) {
      const day = firstDay + 2 * index;
      const startMs = DAY_MS * (0.35 + ((index * 0.173) % 0.5));
      for (const [step, price] of prices.entries())
        use(dec(price), inDays(day, startMs + step * STEP_MS), 'ai.chat', `seeded-run${day}`);
    }
  }

  welcome(people.nora.id, '3', -56);
  chat(EARLIER_RUNS, -55);
  buy(people.nora.id, '20');
  credits.book(people.nora.id, {
    type: 'recurring_credits',
    source: 'system',
    description: 'Plan allowance',
    amount: '5',
    createdAt: inDays(-12),
    expiresAt: inDays(18),
  });
  chat(RUNS_ON_THE_PLAN, -11);
  use(dec(TITLE_PRICE), inDays(-2, DAY_MS / 2), 'ai.title');

  buy(people.vera.id, '250');
  welcome(people.maja.id, '0.42');
  welcome(people.emil.id, '2');
  welcome(people.theo.id, '2');
}
