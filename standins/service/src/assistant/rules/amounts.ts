import type { QuestionOption } from '@orvelle/ai/suspended-question.ts';
import { MAGNITUDE } from './grammar.ts';
import { ask, choose, type Plan } from './plan.ts';

const POINT_IN_DOUBT = new RegExp(
  String.raw`(?<![\d.,']|\d )([1-9]\d{0,2})\.(\d{3})(?![\d.,]| ?${MAGNITUDE}\b)`,
  'i',
);

/** The ledger reads "14.500" as fourteen and a half. Half of Europe means thousands by it. */
export function* clearAmount(amount: string): Plan {
  const [figure, whole, rest = ''] = POINT_IN_DOUBT.exec(amount) ?? [];
  if (!figure) return amount;
  const readings = [`${whole},${rest}`, `${whole}.${rest.replace(/0$/, '')}`].map((label) => ({ label }));
  const chosen = yield* choose(`Which figure do you mean by “${figure}”?`, readings, (option) => option);
  return typeof chosen === 'string' ? chosen : amount.replace(figure, chosen.label);
}

export function* askAmount(question: string, options?: QuestionOption[]): Plan {
  return yield* clearAmount(yield* ask(question, options));
}
