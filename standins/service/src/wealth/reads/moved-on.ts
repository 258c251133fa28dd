import { type Dec, sumDecimals, ZERO } from '@orvelle/wealth/decimal.ts';
import { compareDays } from '../ledger/days.ts';
import type { Holding } from '../ledger/holding.ts';
import { smaller } from '../ledger/money.ts';
import type { Flow } from './money-moved.ts';

/** How an investment, or one thing inside it, moved over the window. */
export interface Move {
  /** The investment itself, also where the move is that of something inside it. */
  holding: Holding;
  start: Dec;
  end: Dec;
  flows: Flow[];
  /** Whether it was first recorded on the window's last day, so that there is nothing to compare yet. */
  isNew: boolean;
  /** Set on what came onto the books inside the window and seems to have been there before. */
  writtenDown: WrittenDown | null;
}

interface WrittenDown {
  holding: Holding;
  day: string;
  /** Whether its date of purchase says so. */
  isDated: boolean;
}

/** The move of something that begins at zero, or that much lower, and has `amount` paid into it on its first day. */
export function paidIn<Part extends Omit<Move, 'holding'>>(move: Part, amount: Dec): Part {
  const { holding } = move.writtenDown!;
  const firstValue: Flow = { holding, entry: holding.entries[0]!, direction: 'in', amount };
  const flows = [firstValue, ...move.flows];
  return { ...move, start: move.start.minus(amount), flows, isNew: false, writtenDown: null };
}

/** Money or units that have left an investment and have not come into another yet. */
interface OnItsWay {
  flow: Flow;
  left: Dec;
}

type Step = { flow: Flow; move: null } | { flow: null; move: Move };

/**
 * Whoever sells a fund and buys another adds the new one as they would add one that they have always had, and so does
 * whoever moves shares to another broker. So what is written down after something has left other investments counts as
 * paid for with that, as far as it goes, unless it is worth more than twice as much. At worst, money that was spent is
 * said to have been invested again. The other way round, money that was invested again would be said to be gone.
 */
export function withMoneyMovedOn(moves: Move[]): Move[] {
  const onItsWay: OnItsWay[] = [];
  function take(wanted: Dec, from = onItsWay): Dec {
    let missing = wanted;
    for (const source of from) {
      const part = smaller(source.left, missing);
      source.left = source.left.minus(part);
      missing = missing.minus(part);
    }
    return wanted.minus(missing);
  }

  const paid = new Map<Move, Dec>();
  for (const { flow, move } of stepsOf(moves)) {
    if (move) {
      const sources = onItsWay.filter((source) => mayHavePaidFor(move.writtenDown!, source.flow));
      const most = sumDecimals(sources.map(({ left }) => left)).times(2);
      if (move.start.lte(most)) paid.set(move, take(move.start, sources));
    } else if (flow.direction === 'out') onItsWay.push({ flow, left: flow.amount ?? ZERO });
    else take(flow.amount ?? ZERO);
  }
  return moves.map((move) => (paid.get(move)?.gt(0) ? paidIn(move, paid.get(move)!) : move));
}

/** On one day, things leave before others come, and what is only written down takes what is left. */
function stepsOf(moves: Move[]): Step[] {
  const flows = moves.flatMap((move) => move.flows);
  const writtenDown = moves.filter((move) => move.writtenDown && move.start.gt(0));
  if (writtenDown.length === 0) return [];
  return [
    ...flows.filter(({ direction }) => direction === 'out').map((flow) => ({ flow, move: null })),
    ...flows.filter(({ direction }) => direction === 'in').map((flow) => ({ flow, move: null })),
    ...writtenDown.map((move) => ({ flow: null, move })),
  ].sort((a, b) => compareDays(dayOf(a), dayOf(b)));
}

const dayOf = ({ flow, move }: Step) => (flow ? flow.entry.occurredOn : move.writtenDown!.day);

/**
 * Whether what has left one investment may have become another. A gift may not, and no sale has paid for what was there
 * long before. But that may have been moved, or be what a merger has made of the first.
 */
function mayHavePaidFor(
  { holding, isDated }: WrittenDown,
  { entry: { kind }, holding: source }: Flow,
): boolean {
  if (kind === 'GIFT_OUT') return false;
  return !isDated || (kind !== 'SELL' && source.type.superclass === holding.type.superclass);
}
