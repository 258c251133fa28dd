import { type Dec, dec, ZERO } from '@orvelle/wealth/decimal.ts';
import type { LedgerEventKind } from '@orvelle/wealth/vocab/record.ts';
import { type Entry, inOrderOfEvents } from './entry.ts';
import { toMinorUnits } from './money.ts';

/** Where a holding stands after one entry. */
export interface Position {
  entry: Entry;
  /** Zero on a money holding, and where no count is on record. */
  quantity: Dec;
  /** What the ledger itself says it is worth; a money holding's balance. */
  value: Dec | null;
  /** The entry that last stated the value. */
  valuation: Entry | null;
  cost: Dec | null;
  instrument: string | null;
  /** The entry by which it left the books, while it is off them. */
  exit: Entry | null;
  confirmedOn: string | null;
  realisedGain: Dec;
  salesWithoutCost: number;
}

const DISPOSALS: (LedgerEventKind | null)[] = ['SELL', 'WITHDRAWAL', 'GIFT_OUT', 'WRITE_OFF'];

/** One position for each entry, in the order in which things happened. */
export function foldPositions(entries: Entry[], quantity: Dec, isMoney: boolean, share: Dec): Position[] {
  // A cost stated before anything moved is that of the opening, whatever date a later sale is given.
  const firstMove = entries.find(({ delta }) => delta)?.sequence ?? Number.POSITIVE_INFINITY;
  const openingCost = entries.findLast(
    ({ sequence, statedCost }) => statedCost && sequence < firstMove,
  )?.statedCost;
  const conversion = entries.findLast(({ kind }) => kind === 'REDENOMINATE');
  let before: Omit<Position, 'entry'> = {
    quantity,
    value: null,
    valuation: null,
    cost: openingCost ? dec(openingCost) : null,
    instrument: null,
    exit: null,
    confirmedOn: null,
    realisedGain: ZERO,
    salesWithoutCost: 0,
  };
  return entries.toSorted(inOrderOfEvents).map((entry) => {
    const position = { ...before, entry };
    if (entry.delta) {
      const delta = dec(entry.delta);
      moveCost(position, delta, isMoney, share);
      if (isMoney) position.value = position.value?.plus(delta) ?? null;
      else moveUnits(position, delta);
    }
    if (entry.statedCost && entry.sequence > firstMove) position.cost = dec(entry.statedCost);
    takeStatements(position);
    // A converted balance goes on from whole cents: half a cent would tip a later sum either way.
    if (isMoney && position.value && entry === conversion)
      position.value = toMinorUnits(position.value, entry.facts!.currency!);
    before = position;
    return position;
  });
}

/** Every unit costs the average, so what leaves takes its proportion of the cost along. */
function moveCost(position: Position, delta: Dec, isMoney: boolean, share: Dec) {
  const { entry, cost } = position;
  const held = isMoney ? position.value : position.quantity;
  if (entry.addedCost !== undefined) {
    const startsAfresh = !isMoney && held?.isZero() && !position.value?.gt(0);
    const before = startsAfresh ? ZERO : cost;
    position.cost = before && entry.addedCost ? before.plus(entry.addedCost) : null;
  }
  if (!DISPOSALS.includes(entry.kind)) return;

  const costOut = cost && held?.gt(0) ? cost.times(delta.neg()).div(held) : cost;
  position.cost = cost && costOut && cost.minus(costOut);
  if (entry.kind !== 'SELL' || !entry.amount) return;
  if (!costOut) position.salesWithoutCost += 1;
  else {
    const gain = dec(entry.amount).minus(entry.isOwnPart ? costOut.times(share) : costOut);
    position.realisedGain = position.realisedGain.plus(gain);
  }
}

/** Units that come with a price add it to the value; all others move it in proportion. */
function moveUnits(position: Position, delta: Dec) {
  const { entry, quantity: before, value } = position;
  position.quantity = before.plus(delta);
  if (!value) return;
  if (delta.gt(0) && entry.amount) position.value = value.plus(entry.amount);
  else if (before.gt(0)) position.value = value.times(position.quantity).div(before);
  else if (value.isZero()) position.value = null;
}

function takeStatements(position: Position) {
  const { entry } = position;
  if (entry.stated) {
    // A buy or sale entered afterwards, with an earlier date, changes how many the figure stands for.
    const statedFor = dec(entry.stated.quantity);
    const value = dec(entry.stated.value);
    position.value = statedFor.gt(0) ? value.times(position.quantity).div(statedFor) : value;
    position.valuation = entry;
  }
  if (entry.instrument !== undefined) position.instrument = entry.instrument;
  if (entry.exit) position.exit = entry;
  if (entry.kind === 'RESTORE') position.exit = null;
  if (entry.opens || entry.stated || entry.delta || entry.kind === 'CONFIRM')
    position.confirmedOn = entry.occurredOn;
}
