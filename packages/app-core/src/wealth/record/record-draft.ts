// What was typed into the record dialog, what that makes it ask, and the request that comes of it.
import type { DecimalString } from '@orvelle/wealth/decimal.ts';
import type { FlowAnswer, RecordAction } from '@orvelle/wealth/vocab/holding-writes.ts';
import type { BasisTreatment } from '@orvelle/wealth/vocab/record.ts';
import type { HoldingEventRequest, StatedFlow } from '@orvelle/wealth/wire/holding-writes.ts';
import { type RecordHoldingFacts, recordActionShape } from './record-actions.ts';
import { leavesBooksTyped, oversoldTyped, recordAsksRest, wholePositionTyped } from './typed-quantity.ts';

export interface RecordedHolding extends RecordHoldingFacts {
  heldQuantity: DecimalString | null;
  lastValuedOn: string | null;
  /** The reader's share after those of all wrappers around the holding. */
  sharePercent: DecimalString;
}

export interface RecordDraft {
  action: RecordAction;
  amount: string;
  quantity: string;
  rest: string;
  unitPrice: string;
  date: string;
  note: string;
  basis: BasisTreatment | null;
  /** Never preselected: a default answer would drop or invent income without a word. */
  flowsAnswer: FlowAnswer | null;
  /** The day since which the answer was asked. */
  flowsAskedSince: string | null;
  paidIn: string;
  takenOut: string;
}

/** Clears the figures: one typed under one action must not be sent under another that hides its field. */
export const switchAction = (action: RecordAction) => ({
  action,
  amount: '',
  quantity: '',
  rest: '',
  unitPrice: '',
});

export const blankRecordDraft = (action: RecordAction): RecordDraft => ({
  ...switchAction(action),
  date: '',
  note: '',
  basis: null,
  flowsAnswer: null,
  flowsAskedSince: null,
  paidIn: '',
  takenOut: '',
});

export function recordQuestions(draft: RecordDraft, holding: RecordedHolding) {
  const { action, quantity, date } = draft;
  const shape = recordActionShape(action, holding);
  const move = [action, shape, quantity, holding.heldQuantity] as const;
  // On an earlier day more may have been held than now, and only the service knows how much. So the typed
  // quantity is compared with what is held only if no date is given.
  const isOfToday = date.trim() === '';
  const movesPart = action !== 'adjust' && (shape.quantity === 'required' || quantity.trim() !== '');
  const needsCount = movesPart && !holding.balance && holding.heldQuantity == null;
  return {
    shape,
    /** Nobody has said how many there are, so a part of them can be neither measured nor taken away. */
    needsCount,
    asksRest: recordAsksRest(...move),
    isWholeSale: isOfToday && wholePositionTyped(...move),
    isOverHeld: isOfToday && oversoldTyped(...move),
    leavesBooks: !needsCount && leavesBooksTyped(...move),
    /**
     * A new balance mixes what was earned with what went in and out since the last one, so the dialog asks
     * for the flows.
     */
    asksFlows: action === 'valuation' && holding.balance && holding.lastValuedOn != null,
    /** Another member may record a balance meanwhile. Money from before it must not be told as money since. */
    flowsAnswer: draft.flowsAskedSince === holding.lastValuedOn ? draft.flowsAnswer : null,
  };
}

export type RecordQuestions = ReturnType<typeof recordQuestions>;

function figuresGiven(
  draft: RecordDraft,
  { shape, asksRest, needsCount, isWholeSale, isOverHeld }: RecordQuestions,
) {
  const isMissing =
    (shape.amount === 'required' && !draft.amount.trim() && !draft.unitPrice.trim()) ||
    (shape.quantity === 'required' && !draft.quantity.trim()) ||
    (asksRest && !draft.rest.trim());
  return !isMissing && !needsCount && !isWholeSale && !isOverHeld;
}

export const canRecord = (draft: RecordDraft, questions: RecordQuestions) =>
  figuresGiven(draft, questions) && (!questions.asksFlows || questions.flowsAnswer !== null);

function statedFlows({ paidIn, takenOut }: RecordDraft): StatedFlow[] {
  const flows: StatedFlow[] = [
    { direction: 'in', amount: paidIn.trim() },
    { direction: 'out', amount: takenOut.trim() },
  ];
  return flows.filter(({ amount }) => amount);
}

export function eventOf(
  draft: RecordDraft,
  { shape, asksRest, asksFlows, flowsAnswer }: RecordQuestions,
): Omit<HoldingEventRequest, 'idempotencyKey'> {
  const flowsSince = asksFlows ? flowsAnswer : null;
  return {
    action: draft.action,
    amount: draft.amount.trim() || null,
    quantity: draft.quantity.trim() || null,
    unitPrice: draft.unitPrice.trim() || null,
    date: draft.date.trim() || null,
    note: draft.note.trim() || null,
    ...(asksRest && { remainingValue: draft.rest.trim() }),
    ...(shape.basis && draft.basis && { basisTreatment: draft.basis }),
    ...(flowsSince && { flowsSince }),
    ...(flowsSince === 'some' && { flows: statedFlows(draft) }),
  };
}
