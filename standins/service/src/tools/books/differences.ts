import type { ToolApprovalPreviewItem } from '@orvelle/ai/tool-approval.ts';
import { dec } from '@orvelle/wealth/decimal.ts';
import { type Book, nameIn } from '../../wealth/ledger/book.ts';
import { type Holding, isActive } from '../../wealth/ledger/holding.ts';
import { figure, percentFigure } from '../../wealth/ledger/money.ts';
import { worthOn } from '../../wealth/ledger/worth.ts';
import { dateInWords, moneyInWords } from '../../wealth/writes/desk.ts';

type Reading = (holding: Holding, book: Book, day: string) => string | null | undefined | false;

export const periodInWords = (days: number) => (days === 1 ? 'Every day' : `Every ${days} days`);

export const classInWords = (superclass: string) =>
  superclass.charAt(0) + superclass.slice(1).toLowerCase().replaceAll('_', ' ');

export const targetOf = (book: Book, holding: Holding) => ({ id: holding.id, label: nameIn(book, holding) });

/** What a person sees of a holding on a card, by label. */
const READINGS: Record<string, Reading> = {
  Name: ({ name }) => name,
  Type: ({ type }) => type.label,
  Value(holding, book, day) {
    const { native } = worthOn(book, holding, day);
    return native && moneyInWords(native, holding.currency);
  },
  Quantity: ({ isMoney, latest }) => !isMoney && figure(latest.quantity),
  Account: ({ account }) => account,
  Acquired: ({ acquired }) => acquired && dateInWords(acquired),
  Cost: ({ basis, currency }) => basis.cost && moneyInWords(basis.cost, currency),
  'Your share': ({ sharePercent }) => `${sharePercent}%`,
  'Yearly rate': ({ rate }) => rate && `${percentFigure(dec(rate.percent))}%`,
  Reinvests: ({ reinvests }) => (reinvests ? 'Yes' : 'No'),
  'Update period': ({ updateEveryDays }) => updateEveryDays !== null && periodInWords(updateEveryDays),
  Inside: ({ parentId }, book) => book.find(parentId)?.name,
  'Secured by': ({ securedBy }, book) => securedBy.map((id) => book.find(id)?.name).join(', '),
  Details: ({ attributes }) =>
    Object.entries(attributes)
      .map(([key, text]) => `${key}: ${text}`)
      .join(', '),
  Status: (holding) => (isActive(holding) ? 'On the books' : 'Off the books'),
};

/** Rows that a new holding's card leaves out, since they go without saying. */
const USUAL = ['Name', 'Your share 100%', 'Reinvests No', 'Status On the books'];

/**
 * One row for each thing in which the two differ on that day. Without `before` the holding is new, and the heading
 * above the rows has named it. `bookAfter` is the whole book after the change, where that changes what is inside
 * the holding too.
 */
export function differences(
  book: Book,
  day: string,
  before: Holding | undefined,
  after: Holding,
  bookAfter = book,
): ToolApprovalPreviewItem[] {
  const target = before && targetOf(book, before);
  return Object.entries(READINGS).flatMap(([label, read]) => {
    const was = (before && read(before, book, day)) || undefined;
    const becomes = read(after, bookAfter, day) || undefined;
    const isUsual = !before && (USUAL.includes(label) || USUAL.includes(`${label} ${becomes}`));
    return was === becomes || isUsual ? [] : { label, target, before: was, after: becomes ?? 'None' };
  });
}
