import { addDays } from '@orvelle/wealth/calendar.ts';
import { type Dec, type DecimalString, toDecimalString } from '@orvelle/wealth/decimal.ts';
import type { LedgerEventKind } from '@orvelle/wealth/vocab/record.ts';
import { SUPERCLASS_INFO } from '@orvelle/wealth/vocab/superclasses.ts';
import type { ChosenType } from '@orvelle/wealth/wire/holding-types.ts';
import type { HoldingChange, HoldingPatchAnswer } from '@orvelle/wealth/wire/holding-writes.ts';
import type { ExpectedReturn } from '@orvelle/wealth/wire/holdings.ts';
import { invalid } from '../../refusal.ts';
import { isCountedAlike, isOneThing } from '../ledger/counted-in.ts';
import type { Draft, Facts } from '../ledger/entry.ts';
import { dueDayOf } from '../ledger/freshness.ts';
import type { Holding } from '../ledger/holding.ts';
import { figure } from '../ledger/money.ts';
import { worthOn } from '../ledger/worth.ts';
import { matchInstrument } from '../market/instruments.ts';
import { holdingWith } from '../reads/as-if.ts';
import { readDate } from '../typed/dates.ts';
import { readPercent } from '../typed/figures.ts';
import { activeHoldingIn, type Change, type Desk, dateInWords, draftFor, stating } from './desk.ts';
import { readCount } from './move-out.ts';
import { typeIn } from './open-holding.ts';
import { rateFromPayments, readExpectedReturn } from './rates.ts';
import { accountNamed, collateralFor, wrapperFor } from './relations.ts';
import { UNDO_WINDOW_DAYS } from './undo.ts';
import { readCost, unitsOf } from './unit-price.ts';
import { readValue, valuation } from './valuation.ts';

type Answer = Omit<HoldingPatchAnswer, 'receiptId'>;

const change = (draft: Draft, understood: Answer['understood'] = {}): Change<Answer> => ({
  drafts: [draft],
  answer: { understood },
});

/** One correction of a holding's own fields. Its figures can only change while it is on the books. */
export function correct(desk: Desk, holding: Holding, patch: HoldingChange): Change<Answer> {
  const { book, localToday } = desk;
  const set = (kind: LedgerEventKind | null, facts: Partial<Facts>) =>
    draftFor(desk, holding, kind, { facts });
  const setRate = (rate: ExpectedReturn | null) =>
    change(set('RATE', { rate }), rate ? { rate: { percent: rate.percent } } : {});
  const echo = (amount: Dec) => ({ amount: toDecimalString(amount), currency: holding.currency });

  if ('value' in patch) {
    const value = readValue(patch.value, holding, unitsOf(desk, holding));
    return change(valuation(desk, activeHoldingIn(book, holding.id), value), { value: echo(value) });
  }
  if ('costBasis' in patch) {
    const costBasis = echo(readCost(desk, holding, patch.costBasis));
    return change(stateCost(desk, holding, costBasis.amount), { costBasis });
  }
  if ('updateEveryDays' in patch) {
    const dueOn = dueDayOf(book, { ...holding, ...patch });
    return { drafts: [set(null, patch)], answer: { understood: { dueOn }, dueOn } };
  }
  if ('expectedAnnualReturn' in patch) {
    const typed = patch.expectedAnnualReturn;
    return setRate(typed === null ? null : readExpectedReturn(typed, holding.type));
  }
  if ('paysAmount' in patch)
    return setRate(rateFromPayments(desk, holding, patch.paysAmount, patch.paysEvery));
  if ('quantity' in patch) {
    const draft = recount(desk, activeHoldingIn(book, holding.id), patch.quantity);
    return change(draft, { quantity: draft.counted });
  }
  if ('attributes' in patch) return change(changeAttributes(desk, holding, patch.attributes));
  if ('name' in patch) return change(set(null, patch), patch);
  if ('reinvests' in patch) return change(set(null, patch));
  if ('acquired' in patch) {
    const acquired = patch.acquired.trim() ? readDate(patch.acquired, localToday) : null;
    const understood = acquired ? { acquired: { understood: dateInWords(acquired) } } : {};
    return change(set(null, { acquired }), understood);
  }
  if ('yourShare' in patch) return change(set('SHARE', { sharePercent: readShare(patch.yourShare) }));
  if ('type' in patch) return change(changeType(desk, holding, typeOnSameSide(desk, holding, patch.type)));
  if ('account' in patch) return change(set('RESTRUCTURE', { account: accountNamed(book, patch.account) }));
  if ('parent' in patch)
    return change(set('RESTRUCTURE', { parentId: wrapperFor(book, holding, patch.parent) }));
  return change(set('RESTRUCTURE', { securedBy: collateralFor(desk, holding, patch.securedBy) }));
}

function readShare(text: string) {
  const percent = readPercent(text);
  if (percent.lt(0) || percent.gt(100)) throw invalid('A share lies between 0 and 100 percent.');
  return toDecimalString(percent);
}

function typeOnSameSide({ book }: Desk, holding: Holding, slug: string) {
  const type = typeIn(book, slug);
  if (SUPERCLASS_INFO[type.superclass].side !== holding.side)
    throw invalid('An asset stays an asset, and a debt stays a debt.');
  return type;
}

/**
 * Where the new type counts otherwise, the count goes, and with it what a feed could price. So its last price and the
 * cost are stated.
 */
function changeType(desk: Desk, holding: Holding, type: ChosenType): Draft {
  if (isCountedAlike(holding.type, type)) return draftFor(desk, holding, 'RECLASSIFY', { facts: { type } });
  const { native, quote } = worthOn(desk.book, holding, desk.today);
  const { ticker: _, symbol: _symbol, isin: _isin, ...attributes } = holding.attributes;
  return draftFor(quote ? { ...desk, evidence: 'MARKET' } : desk, holding, 'RECLASSIFY', {
    // A single thing is one of its kind, and would be priced as one share.
    ...(isOneThing(type) ? { facts: { type, attributes }, instrument: null } : { facts: { type } }),
    ...(quote && native && stating(native)),
    statedCost: figure(holding.basis.cost) ?? undefined,
  });
}

/**
 * Typed costs are in no list of activity, so they cannot be undone themselves. To stay right when an earlier
 * purchase or sale is undone, the entry notes what each of these had added to the cost.
 */
function stateCost(desk: Desk, holding: Holding, statedCost: DecimalString): Draft {
  const draft = draftFor(desk, holding, null, { statedCost });
  const { basis } = holdingWith(holding, [draft]);
  return { ...draft, costParts: basis.costPartsSince(addDays(desk.today, -UNDO_WINDOW_DAYS)) };
}

/** Corrects a wrong count. The value was not wrong, so a stated one stays as it is. */
function recount(desk: Desk, holding: Holding, typed: string): Draft {
  if (holding.isMoney) throw invalid('This is an amount of money. Edit its value.');
  const quantity = readCount(desk, holding, holding.unit === 'PERCENT' ? typed.replace('%', '') : typed);
  return draftFor(desk, holding, 'ADJUST', { counted: toDecimalString(quantity) });
}

/**
 * The identifiers decide which feed prices the holding. When that feed goes, its last price
 * is kept as a stated value.
 */
function changeAttributes(desk: Desk, holding: Holding, changed: Record<string, string | null>): Draft {
  const attributes = Object.fromEntries(
    Object.entries({ ...holding.attributes, ...changed }).flatMap(([key, text]) =>
      text ? [[key, text]] : [],
    ),
  );
  const facts = { attributes };
  const instrument = matchInstrument(attributes);
  if (instrument === holding.latest.instrument) return draftFor(desk, holding, null, { facts });

  const { native, quote } = worthOn(desk.book, holding, desk.today);
  if (!quote || !native) return draftFor(desk, holding, null, { facts, instrument });
  const lastPrice = stating(native, holding.latest.quantity!);
  return draftFor({ ...desk, evidence: 'MARKET' }, holding, 'VALUATION', { facts, instrument, ...lastPrice });
}
