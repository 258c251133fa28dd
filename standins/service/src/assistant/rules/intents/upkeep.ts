import { isText, memberOf } from '@orvelle/ai/streamed-message.ts';
import type { NeedReason } from '@orvelle/wealth/wire/dashboard.ts';
import { wealthIncomplete } from '../../../tools/books/needs.ts';
import { wealthConfirm, wealthUndo } from '../../../tools/books/standing.ts';
import { isChange, UNDO } from '../conversation.ts';
import { holdingNamed } from '../find-holding.ts';
import { NAME, question, statement } from '../grammar.ts';
import { bullets, call, type Earlier, type Intent, paragraphs, plain, write } from '../plan.ts';

const NEEDS: Record<NeedReason, string> = {
  NOT_ON_STATEMENT: 'was not on the last statement',
  MISSING_VALUE: 'has no value yet',
  OVERDUE: 'is overdue for an update',
  DUE: 'is due for an update',
  UNPRICED: 'has no current price',
  EARNINGS_UNKNOWN: 'does not say what it earns',
  COST_UNKNOWN: 'does not say what interest it costs',
  UNSUPPORTED_CURRENCY: 'is in a currency without an exchange rate',
  AWAITING_RATE: 'waits for an exchange rate',
};

const STILL = '(?:still (?:correct|right|accurate|current|the same)|unchanged)';

/**
 * The receipt of the newest change that is not undone yet, so that undoing again goes further back. It is null if
 * that change has none, as an invitation: "undo that" then means no older change to the books.
 */
export function changeToUndo(earlier: Earlier) {
  const changes = earlier.map(({ result }) => result).filter(isChange);
  const receiptOf = (change: unknown) => memberOf(change, 'receipt_id') ?? null;
  const undone = changes.filter((change) => memberOf(change, 'undone')).map(receiptOf);
  return changes.map(receiptOf).findLast((receipt) => !undone.includes(receipt));
}

export const UPKEEP_INTENTS: Intent[] = [
  {
    patterns: [
      question(
        '(?:what|which holdings?|anything|does anything) needs? (?:an update|updating|(?:my )?attention|me)',
      ),
      question('(?:what is|is anything) (?:due|overdue|missing|out of date)(?: for an update)?'),
      question('what (?:should i|do i need to) (?:update|check)|is everything (?:up to date|current)'),
    ],
    *plan() {
      const { items, total } = yield* call(wealthIncomplete, { limit: 10 });
      if (total === 0) return 'Nothing needs an update.';
      return paragraphs(
        bullets(items.map(({ name, reason }) => `${plain(name)} ${NEEDS[reason]}.`)),
        total > items.length && `These are the ${items.length} most pressing of ${total}.`,
      );
    },
  },
  {
    patterns: [UNDO],
    *plan(_words, earlier) {
      const receipt = changeToUndo(earlier);
      if (receipt === null) return 'I cannot take the last change back, and left older ones as they are.';
      if (!isText(receipt)) return 'I find no change to undo in the latest turns of this conversation.';
      yield* write(wealthUndo, { receipt_id: receipt });
      return 'That change is undone.';
    },
  },
  {
    patterns: [
      statement(`(?:${NAME} (?:is|are) )?${STILL}`),
      statement(`${NAME} (?:has(?: not|n't) changed|is still worth the same)`),
    ],
    *plan(words) {
      const { id, name } = yield* holdingNamed(words.name);
      yield* write(wealthConfirm, { holding_id: id });
      return `Noted: ${plain(name)} is still correct today.`;
    },
  },
];
