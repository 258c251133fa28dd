import { type DecimalString, sumDecimals } from '@orvelle/wealth/decimal.ts';
import type { Clock } from '../clock.ts';
import { people } from '../people.ts';
import type { Deps } from '../request-context.ts';

type CreditEntry = { amount: DecimalString; expiresAt: string | null };

export type Credits = ReturnType<typeof openCredits>;

/** Signed entries for each payer. A plan's grant and what is drawn from it lapse together at the period's end. */
export function openCredits({ database: { sqlite }, clock }: Deps) {
  sqlite.exec(`CREATE TABLE IF NOT EXISTS credit_entry (
    user_id TEXT NOT NULL REFERENCES user (id) ON DELETE CASCADE, amount TEXT NOT NULL, expires_at TEXT) STRICT`);

  return {
    add(userId: string, amount: DecimalString, expiresAt: string | null = null) {
      sqlite.prepare('INSERT INTO credit_entry VALUES (?, ?, ?)').run(userId, amount, expiresAt);
    },
    balanceOf(userId: string) {
      const entries = sqlite
        .prepare(`SELECT amount, expires_at AS expiresAt FROM credit_entry
          WHERE user_id = ? AND (expires_at IS NULL OR expires_at > ?) ORDER BY expires_at`)
        .all(userId, clock.now().toISOString()) as CreditEntry[];
      const ofPlan = entries.filter(({ expiresAt }) => expiresAt !== null);
      return {
        total: sumDecimals(entries.map(({ amount }) => amount)),
        ofPlan: sumDecimals(ofPlan.map(({ amount }) => amount)),
        planExpiresAt: ofPlan[0]?.expiresAt ?? null,
      };
    },
  };
}

const PLAN_LEFT_MS = 18 * 86_400_000;

export function seedCredits(credits: Credits, clock: Clock) {
  const periodEnd = new Date(Date.parse(clock.today()) + PLAN_LEFT_MS).toISOString();
  credits.add(people.nora.id, '5', periodEnd);
  credits.add(people.nora.id, '-0.823614', periodEnd);
  credits.add(people.nora.id, '20');
  credits.add(people.maja.id, '0.42');
  credits.add(people.vera.id, '250');
}
