import { type Dec, type DecimalString, dec, sumDecimals, ZERO } from '@orvelle/wealth/decimal.ts';
import type { LedgerEventKind } from '@orvelle/wealth/vocab/record.ts';
import { type Entry, inOrderOfEvents, wholeAmountOf } from './entry.ts';
import { figure, MAX_DECIMALS } from './money.ts';
import { foldPositions, type Position, type Standing, standingAtStart } from './position.ts';

/** What a holding has cost and what its sales have gained, whatever the reader's share of it. */
export interface Basis extends Average {
  /**
   * How much each change since this instant has added to the cost, by its receipt. They are taken out newest
   * first, as undos would do it.
   */
  costPartsSince(instant: string): Record<string, DecimalString>;
}

interface Average {
  /** The cost of what is held, or null if unknown. Once all is sold or given away, that of what went last. */
  cost: Dec | null;
  realisedGain: Dec;
  salesWithoutCost: number;
  /** Whether the cost was known until a corrected count changed how many there are. */
  isOutdated: boolean;
}

/** Units or money that came in together, in one purchase for example. The opening is the first lot. */
interface Lot {
  id: number;
  size: Dec;
  cost: Dec | null;
  /** Set on all units of a count that is another than before: it takes the place of the lots before it. */
  isRecount?: boolean;
}

/** The costs that the reader typed, as worked out for the lots. Keys are the numbers of entries. */
interface TypedCosts {
  ofLot: Map<number, Dec>;
  /** A typed cost that no price of the lots can produce is set at the entry that stated it. */
  from: Map<number, Dec>;
}

const OPENING = 0;
const DISPOSALS: (LedgerEventKind | null)[] = ['SELL', 'WITHDRAWAL', 'GIFT_OUT', 'WRITE_OFF'];

/**
 * Follows the average cost through a holding's history. A typed cost has no date: it is that of all that the
 * books held when it was typed. It is worked back into what the lots cost, so that a sale or a purchase
 * entered later, for whatever date, counts with it.
 */
export function foldBasis(written: Entry[], positions: Position[], isMoney: boolean): Basis {
  const typed: TypedCosts = { ofLot: new Map(), from: new Map() };
  for (const entry of written) {
    if (!entry.statedCost) continue;
    const known = foldPositions(entriesOfTypedCost(entry, written, isMoney), isMoney);
    const wanted = stillStated(entry, written);
    priceLots(typed, { entry, wanted }, lotsOf(written, known), (costs) => {
      return average(written, known, isMoney, costs).cost;
    });
  }
  const { cost, realisedGain, ...rest } = average(written, positions, isMoney, typed);
  // A division can leave 0.01499… where 0.015 is meant, and that would be rounded to another cent.
  const exact = (amount: Dec) => amount.toDecimalPlaces(MAX_DECIMALS);
  function costPartsSince(instant: string) {
    const parts: Record<string, DecimalString> = {};
    const recent = written.filter(({ recordedAt, opens }) => recordedAt >= instant && !opens);
    let [kept, costThen] = [written, cost];
    for (const receiptId of new Set(recent.map((entry) => entry.receiptId).reverse())) {
      kept = kept.filter((entry) => entry.receiptId !== receiptId);
      const before = average(kept, foldPositions(kept, isMoney), isMoney, typed).cost;
      if (costThen && before) parts[receiptId] = figure(costThen.minus(before));
      costThen = before;
    }
    return parts;
  }
  return { ...rest, cost: cost && exact(cost), realisedGain: exact(realisedGain), costPartsSince };
}

/** The typed cost, without the parts of changes that have been undone since. */
function stillStated({ statedCost, costParts = {} }: Entry, written: Entry[]): Dec {
  const kept = new Set(written.map(({ receiptId }) => receiptId));
  const undone = Object.entries(costParts).flatMap(([receiptId, part]) => (kept.has(receiptId) ? [] : part));
  const left = dec(statedCost!).minus(sumDecimals(undone));
  return left.gt(0) ? left : ZERO;
}

/**
 * The entries that a typed cost speaks of: those written before it, and those written later for a time that
 * the last balance or count on record had already covered.
 */
function entriesOfTypedCost(typed: Entry, written: Entry[], isMoney: boolean): Entry[] {
  const isWritten = ({ sequence }: Entry) => sequence <= typed.sequence;
  const statement = written
    .filter((entry) => isWritten(entry) && (isMoney ? entry.stated : entry.counted))
    .sort(inOrderOfEvents)
    .at(-1);
  return written.filter((entry) => isWritten(entry) || (statement && inOrderOfEvents(entry, statement) < 0));
}

function openingLot(written: Entry[]): Lot {
  const { quantity } = standingAtStart(written);
  return { id: OPENING, size: quantity ?? dec(1), cost: null };
}

/**
 * A corrected count says nothing about cost: what it adds may have been bought, and what it takes off may have been sold
 * or never been there. So from a count that changed, the cost of all units is unknown until it is typed again.
 */
function lotOf({ entry, quantity }: Position, before: Standing): Lot | null {
  const { sequence, delta, addedCost, counted } = entry;
  if (counted && quantity && before.quantity && !quantity.eq(before.quantity))
    return { id: sequence, size: quantity, cost: quantity.isZero() ? ZERO : null, isRecount: true };
  if (addedCost === undefined) return null;
  return { id: sequence, size: dec(delta!), cost: addedCost ? dec(addedCost) : null };
}

const lotsOf = (written: Entry[], positions: Position[]): Lot[] => [
  openingLot(written),
  ...positions.flatMap(
    (position, index) => lotOf(position, positions[index - 1] ?? standingAtStart(written)) ?? [],
  ),
];

/**
 * Makes the holding's cost come to the typed sum, by giving one price to as few lots as possible. Lots
 * without a price come first, so that a price on record is changed last.
 */
function priceLots(
  typed: TypedCosts,
  { entry, wanted }: { entry: Entry; wanted: Dec },
  lots: Lot[],
  costWith: (costs: TypedCosts) => Dec | null,
) {
  const withoutPrice = lots.filter(({ cost }) => !cost);
  for (const open of [withoutPrice.filter(({ id }) => !typed.ofLot.has(id)), withoutPrice, lots]) {
    const pricedAt = (price: Dec) =>
      new Map([...typed.ofLot, ...open.map(({ id, size }) => [id, size.times(price)] as const)]);
    // The holding's cost rises in a straight line with that price, so two points lead to the right one.
    const [atZero, atOne] = [ZERO, dec(1)].map((price) => costWith({ ...typed, ofLot: pricedAt(price) }));
    if (!atZero || !atOne?.gt(atZero) || wanted.lt(atZero)) continue;
    typed.ofLot = pricedAt(wanted.minus(atZero).div(atOne.minus(atZero)));
    return;
  }
  typed.from.set(entry.sequence, wanted);
}

/** Every unit costs the average, so what leaves takes its proportion of the cost along. */
function average(written: Entry[], positions: Position[], isMoney: boolean, typed: TypedCosts): Average {
  const basis: Average = {
    cost: typed.ofLot.get(OPENING) ?? null,
    realisedGain: ZERO,
    salesWithoutCost: 0,
    isOutdated: false,
  };
  let before = standingAtStart(written);
  for (const position of positions) {
    const { entry } = position;
    const held = isMoney ? before.value : before.quantity;
    const lot = lotOf(position, before);
    if (lot) {
      const startsAfresh = lot.isRecount || (!isMoney && held?.isZero() && !before.value?.gt(0));
      basis.isOutdated ||= !!lot.isRecount && basis.cost !== null;
      const [earlier, added] = [startsAfresh ? ZERO : basis.cost, typed.ofLot.get(lot.id) ?? lot.cost];
      basis.cost = earlier && added && earlier.plus(added);
    }
    if (entry.delta && DISPOSALS.includes(entry.kind)) {
      const leavesNone = entry.takesAll || !!position.quantity?.isZero();
      // A withdrawal only moves what was held elsewhere, so its cost goes along. Kept here beside a value of
      // zero, that cost would read as a loss.
      dispose(basis, entry, held, leavesNone && entry.kind !== 'WITHDRAWAL');
    }
    basis.cost = typed.from.get(entry.sequence) ?? basis.cost;
    if (basis.cost) basis.isOutdated = false;
    before = position;
  }
  return basis;
}

function dispose(basis: Average, entry: Entry, held: Dec | null, leavesNone: boolean) {
  const costOut = basis.cost && costOfLeaving(basis.cost, entry, held);
  if (costOut && !leavesNone) basis.cost = basis.cost!.minus(costOut);
  const isLoss = entry.kind === 'WRITE_OFF';
  if (entry.kind !== 'SELL' && !(isLoss && costOut)) return;
  const proceeds = isLoss ? ZERO : wholeAmountOf(entry);
  if (costOut && proceeds) basis.realisedGain = basis.realisedGain.plus(proceeds.minus(costOut));
  else basis.salesWithoutCost += 1;
}

/** Null for money that left before any balance is known: nobody can say what part it was. */
function costOfLeaving(cost: Dec, { delta, takesAll }: Entry, held: Dec | null): Dec | null {
  const size = dec(delta!).neg();
  if (takesAll || held?.lte(size)) return cost;
  return held && cost.times(size).div(held);
}
