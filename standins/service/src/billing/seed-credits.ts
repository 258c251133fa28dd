import { config } from '@orvelle/config/app-config.ts';
import { type DecimalString, dec } from '@orvelle/wealth/decimal.ts';
import type { Clock } from '../clock.ts';
import { people } from '../people.ts';
import type { Credits } from './credits.ts';

const DAY_MS = 86_400_000;

export function seedCredits(credits: Credits, clock: Clock) {
  const inDays = (days: number) => new Date(Date.parse(clock.today()) + days * DAY_MS).toISOString();

  const buy = (userId: string, amount: DecimalString) =>
    credits.book(userId, {
      type: 'credit_purchase',
      source: 'stripe',
      description: `Balance top-up: $${amount}`,
      amount,
      cash: amount,
      currency: 'USD',
      createdAt: inDays(-20),
    });
  const welcome = (userId: string, amount: DecimalString) =>
    credits.book(userId, {
      type: 'credit_adjustment',
      source: 'system',
      description: `Starting allowance from ${config.siteName}`,
      amount,
      createdAt: inDays(-20),
    });

  buy(people.nora.id, '20');
  credits.book(people.nora.id, {
    type: 'recurring_credits',
    source: 'system',
    description: 'Plan allowance',
    amount: '5',
    createdAt: inDays(-12),
    expiresAt: inDays(18),
  });
  credits.draw(people.nora.id, dec('0.823614'), {
    type: 'credit_usage',
    source: 'system',
    description: `AI usage: ${config.ai.defaults.model} (1843200 in / 96400 out)`,
    feature: 'ai.chat',
    category: 'ai',
    costUsd: '0.658891',
    createdAt: inDays(-5),
  });
  buy(people.vera.id, '250');
  welcome(people.maja.id, '0.42');
  welcome(people.emil.id, '2');
  welcome(people.theo.id, '2');
}
