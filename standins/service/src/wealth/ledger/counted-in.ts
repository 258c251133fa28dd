import { type Dec, toDecimalString } from '@orvelle/wealth/decimal.ts';
import type { PositionUnit } from '@orvelle/wealth/vocab/record.ts';
import { isInvestmentSuperclass } from '@orvelle/wealth/vocab/superclasses.ts';
import type { ChosenType } from '@orvelle/wealth/wire/holding-types.ts';
import type { Effect, Entry } from './entry.ts';
import { settleEarnings } from './explained-balance.ts';
import { foldPositions, type Position } from './position.ts';

// A holding is counted as its type is: in money, as one thing, or in units. Ten shares are neither ten euros nor ten
// cars, so a type that counts otherwise drops the count, and what was written before goes on by its value.

const WEIGHTS: PositionUnit[] = ['TROY_OZ', 'GRAM', 'KG', 'TONNE'];

export const isOneThing = ({ unit, isFungible }: ChosenType) => unit === 'ITEM' && !isFungible;

function measureOf(type: ChosenType) {
  if (type.unit === 'CUR' || type.unit === 'PERCENT') return type.unit;
  if (isOneThing(type)) return 'thing';
  return WEIGHTS.includes(type.unit) ? 'weight' : 'pieces';
}

export const isCountedAlike = (a: ChosenType, b: ChosenType) => measureOf(a) === measureOf(b);

/** Grams stay grams under a type that is weighed in ounces: as many ounces would be another weight. */
export const unitUnder = (type: ChosenType, unit: PositionUnit) =>
  WEIGHTS.includes(unit) && WEIGHTS.includes(type.unit) ? unit : type.unit;

/** What the fold has worked into the value already, and must not count again. */
const UNTOLD: Effect = {
  delta: undefined,
  counted: undefined,
  stated: undefined,
  restOf: undefined,
  explains: undefined,
  countsFromBalance: undefined,
  isUnexplained: undefined,
  addedCost: undefined,
  statedCost: undefined,
  costParts: undefined,
};

/** The entries before a change of type, as they read in a holding that is counted as `type` is. */
export function countedAs(
  type: ChosenType,
  earlier: Entry[],
  before: { type: ChosenType; unit: PositionUnit },
): Entry[] {
  const { unit } = before;
  const isSteady = !isInvestmentSuperclass(before.type.superclass);
  return settleEarnings(foldPositions(earlier, unit === 'CUR'), isSteady)
    .map((position, index, positions): Entry => {
      const { entry, quantity, heldThen } = position;
      return {
        ...entry,
        ...UNTOLD,
        ...worthAfter(position, positions[index - 1]?.value, type.unit === 'CUR'),
        opens: entry.opens && { unit: type.unit, quantity: isOneThing(type) ? '1' : '0' },
        heldThen: heldThen ?? { unit, quantity },
      };
    })
    .sort((a, b) => a.sequence - b.sequence);
}

/** What an entry did to the value. A balance moves by it, so that money entered later for a day before comes on top. */
function worthAfter({ entry, value }: Position, before: Dec | null | undefined, isMoney: boolean): Effect {
  const { stated, delta, counted, addedCost } = entry;
  if (!value || !(stated || (delta && !counted))) return {};
  if (stated || !isMoney || !before) return { stated: { value: toDecimalString(value) } };
  const change = value.minus(before);
  return { delta: toDecimalString(change), addedCost: change.gt(0) ? addedCost : undefined };
}
