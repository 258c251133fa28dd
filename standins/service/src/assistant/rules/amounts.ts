import type { QuestionOption } from '@orvelle/ai/suspended-question.ts';
import { readingsOf } from '../../wealth/typed/figures.ts';
import { currencyIn } from './grammar.ts';
import { ask, choose, type Plan } from './plan.ts';

/** The ledger refuses "12.400", which half of Europe writes for thousands. Here it can be asked about. */
export function* clearAmount(amount: string, isFinerThanCents = false): Plan {
  const readings = readingsOf(amount, currencyIn(amount) ?? '');
  if (!readings) return amount;
  const { figure, thousands, decimal } = readings;
  const labels = [thousands, isFinerThanCents ? figure.replace(/0$/, '') : decimal];
  const chosen = yield* choose(
    `Which figure do you mean by “${figure}”?`,
    labels.map((label) => ({ label })),
    (option) => option,
  );
  return typeof chosen === 'string' ? chosen : amount.replace(figure, chosen.label);
}

/** How many there are. "2.000 shares" may be two, or two thousand. */
export const clearCount = (count: string) => clearAmount(count, true);

export function* askAmount(question: string, options?: QuestionOption[]): Plan {
  return yield* clearAmount(yield* ask(question, options));
}
