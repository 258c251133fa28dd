import { question } from '../grammar.ts';
import { call, type Intent, type Plan } from '../plan.ts';

function* spending(): Plan {
  const { hasData } = yield* call<{ hasData: boolean }>('wealth_spending');
  return hasData
    ? 'The built-in rules cannot work through transactions. The Spending page shows them, and a model of your own can: connect one in Settings, Models.'
    : 'No bank is connected, so there are no transactions to look at.';
}

export const SPENDING_INTENTS: Intent[] = [
  {
    patterns: [/\bLoad the "(?<skill>[\w-]+)" skill with skill_get\b/],
    *plan({ skill }) {
      yield* call('skill_get', { name: skill });
      return yield* spending();
    },
  },
  {
    patterns: [
      question(
        '(?:where (?:did|does) (?:my|our) money go|(?:what|how much) did (?:i|we) spend)(?: (?:this|last) (?:week|month|year))?',
      ),
    ],
    plan: spending,
  },
];
