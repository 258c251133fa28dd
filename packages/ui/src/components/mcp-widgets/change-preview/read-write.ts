import { plainFigure } from '@orvelle/ai/hidden-characters.ts';
import type { ToolApprovalPreviewItem } from '@orvelle/ai/tool-approval.ts';
import type { ToolArguments } from '@orvelle/app-core/mcp-app/view.ts';
import { formatMoney, formatQuantity } from '@orvelle/app-core/wealth/format.ts';
import { fieldsOf, textOf, textsOf } from '@orvelle/utils/helpers/records.ts';
import { dec } from '@orvelle/wealth/decimal.ts';
import type { PositionUnit } from '@orvelle/wealth/vocab/record.ts';
import { decimalOf, type Fields, precisionOf, recordOf, recordsOf } from '../readers.ts';
import { dayText, kindLabel, type Wording } from '../wording.ts';

const PREVIEWED_WRITES = ['wealth_record', 'wealth_upsert'] as const;

type WriteTool = (typeof PREVIEWED_WRITES)[number];
type Row = ToolApprovalPreviewItem;

export interface WriteSummary {
  preview: boolean;
  items: Row[];
  confirmToken: string | null;
  warnings: string[];
  /** Whether every row of a list was refused. The answer as a whole says `ok` even then. */
  isAllRefused: boolean;
  /** Whether the change was on the books before, so that nothing was written for this call. */
  wasSavedBefore: boolean;
}

const present = (rows: (Row | false | null | undefined | '')[]) =>
  rows.filter((row): row is Row => Boolean(row));

const targetOf = (label: string | null, id: string | null) =>
  label === null ? undefined : { id: id ?? label, label };

const amountText = (amount: unknown, currency: string | null, { money }: Wording) =>
  decimalOf(amount) === null ? undefined : plainFigure(formatMoney(decimalOf(amount), currency ?? '', money));

/** Which tool has answered. An outside host may not name it, and then the answer's fields tell. */
export function writeToolOf(toolName: string | undefined, data: unknown): WriteTool {
  const answer = fieldsOf(data);
  const isEntry = 'wouldWrite' in answer || 'activityId' in answer || 'action' in fieldsOf(answer.understood);
  return PREVIEWED_WRITES.find((name) => name === toolName) ?? (isEntry ? 'wealth_record' : 'wealth_upsert');
}

function recordRows(answer: Fields, wording: Wording): Row[] {
  const { t, money } = wording;
  const understood = fieldsOf(answer.understood);
  const entry = fieldsOf(answer.wouldWrite);
  const stated = fieldsOf(answer.valueAfter);
  const [said, dated, holding] = [
    fieldsOf(understood.amount),
    fieldsOf(understood.date),
    fieldsOf(understood.holding),
  ];

  const kind = textOf(entry.kind) ?? textOf(understood.kind);
  const currency = textOf(understood.currency) ?? textOf(said.currency);
  const amount = amountText(decimalOf(entry.totalAmount) ?? said.amount, currency, wording);
  const value = amountText(
    stated.native,
    textOf(stated.nativeCurrency) ?? textOf(stated.currency) ?? currency,
    wording,
  );
  const date = textOf(entry.occurredOn) ?? textOf(dated.date);
  const delta = decimalOf(entry.quantityDelta);

  return present([
    {
      label: kindLabel(kind, t),
      target: targetOf(textOf(holding.name), textOf(holding.id) ?? textOf(answer.holdingId) ?? ''),
      after: amount,
    },
    date && {
      label: t('change_preview.date'),
      after: plainFigure(dayText(date, money, precisionOf(dated.precision))),
    },
    delta && !dec(delta).isZero() && { label: t('change_preview.quantity_change'), after: delta },
    // Nothing has been written for a preview, so the value that it states is the one before.
    answer.preview === true
      ? kind === 'VALUATION' &&
        amount && { label: t('wealth.holdings.column.value'), before: value, after: amount }
      : value && { label: t('change_preview.value_after'), after: value },
    answer.archived === true && { label: t('change_preview.leaves_books') },
  ]);
}

function upsertRows(answer: Fields, wording: Wording): Row[] {
  const { t, money, units } = wording;
  const merged = recordOf(answer.merged);
  if (merged)
    return [
      { label: t('change_preview.merged'), target: targetOf(textOf(merged.name), textOf(merged.holdingId)) },
    ];

  const understood = fieldsOf(answer.understood);
  const stated = fieldsOf(understood.value);
  const currency = textOf(understood.currency) ?? '';
  const type = textOf(fieldsOf(understood.type).label);
  const value = amountText(stated.amount, textOf(stated.currency) ?? currency, wording);
  const quantity = decimalOf(understood.quantity);
  const unit = (textOf(understood.unit) ?? 'CUR') as PositionUnit;

  return present([
    {
      label: t(answer.created === true ? 'change_preview.new_holding' : 'change_preview.updated_holding'),
      target: targetOf(textOf(understood.name), textOf(answer.holdingId)),
    },
    type && { label: t('wealth.holding.type_row'), after: type },
    value && { label: t('wealth.holdings.column.value'), after: value },
    quantity &&
      unit !== 'CUR' && {
        label: t('wealth.holdings.column.quantity'),
        after: plainFigure(formatQuantity(quantity, unit, currency, units, money)),
      },
    answer.archived === true && { label: t('change_preview.archive') },
  ]);
}

const upsertListRows = (answer: Fields, wording: Wording): Row[] =>
  recordsOf(answer.items).map((entry, index) => ({
    label: textOf(entry.name) ?? String(index + 1),
    after:
      entry.ok === false
        ? (textOf(entry.message) ?? wording.t('change_preview.entry_refused'))
        : amountText(entry.value, textOf(entry.currency), wording),
  }));

export function readWrite(toolName: string, data: unknown, wording: Wording): WriteSummary | null {
  const answer = fieldsOf(data);
  if (answer.ok !== true) return null;
  const holdingRows = Array.isArray(answer.items) ? upsertListRows : upsertRows;
  const entries = recordsOf(answer.items);
  return {
    preview: answer.preview === true,
    items: (toolName === 'wealth_record' ? recordRows : holdingRows)(answer, wording),
    confirmToken: textOf(answer.confirmToken),
    warnings: textsOf(answer.warnings),
    wasSavedBefore: answer.alreadySaved === true,
    isAllRefused: entries.length > 0 && entries.every(({ ok }) => ok === false),
  };
}

/**
 * The arguments that make the previewed change for real. Their idempotency key stays the same, so that two
 * copies of a card write one entry.
 */
export function commitArguments(input: ToolArguments, confirmToken: string | null): ToolArguments {
  const { preview: _preview, confirm_token: _token, ...args } = input;
  return confirmToken === null ? args : { ...args, confirm_token: confirmToken };
}
