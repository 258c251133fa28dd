import type { QuestionOption } from '@orvelle/ai/suspended-question.ts';
import { readingsOf } from '../../wealth/typed/figures.ts';
import { currencyIn } from './grammar.ts';
import { ask, choose, type Plan } from './plan.ts';

/** The ledger refuses "12.400", which half of Europe writes for thousands. Here it can be asked about. */
export function* clearAmount(amount: string, isUnitPrice = false): Plan {
  const readings = readingsOf(amount, currencyIn(amount) ?? '');
  if (!readings) return amount;
  const { figure, thousands, decimal } = readings;
  // The price of one unit may be finer than a cent.
  const labels = [thousands, isUnitPrice ? figure.replace(/0$/, '') : decimal];
  const chosen = yield* choose(
    `Which figure do you mean by “${figure}”?`,
    labels.map((label) => ({ label })),
    (option) => option,
  );
  return typeof chosen === 'string' ? chosen : amount.replace(figure, chosen.label);
}

export function* askAmount(question: string, options?: QuestionOption[]): Plan {
  return yield* clearAmount(yield* ask(question, options));
}
