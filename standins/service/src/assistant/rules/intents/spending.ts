import { question } from '../grammar.ts';
import { call, type Intent, type Plan } from '../plan.ts';
import { breakdownOf, explainMonth, whereMoneyGoes } from './spending/breakdown.ts';
import { checkMistakes } from './spending/mistakes.ts';
import { type Totals, totalsOf } from './spending/reads.ts';
import { findSavings, findSubscriptions } from './spending/repeating.ts';

/** Each begins with this month's totals. */
const SKILLS: Record<string, (totals: Totals) => Plan> = {
  'find-savings': findSavings,
  'find-subscriptions': findSubscriptions,
  'check-mistakes': checkMistakes,
  'where-money-goes': whereMoneyGoes,
  'explain-month': explainMonth,
};

export const SPENDING_INTENTS: Intent[] = [
  {
    patterns: [/\bLoad the "(?<skill>[\w-]+)" skill with skill_get\b/],
    *plan({ skill = '' }) {
      yield* call('skill_get', { name: skill });
      return yield* SKILLS[skill]!(yield* totalsOf());
    },
  },
  {
    patterns: [
      question(
        '(?:where (?:did|does) (?:my|our) money go|(?:what|how much) (?:did (?:i|we) spend|have (?:i|we) spent))(?: (?:this|(?<last>last)) (?<unit>week|month|year))?',
      ),
    ],
    *plan({ last, unit = 'month' }) {
      const granularity = unit.toLowerCase();
      const now = yield* totalsOf({ granularity });
      return breakdownOf(last ? yield* totalsOf({ granularity, anchor: now.previousPeriod.from }) : now);
    },
  },
];
