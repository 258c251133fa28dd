import { addDays } from '@orvelle/wealth/calendar.ts';
import { expect, it } from 'vitest';
import { accepted, type Pick, pickerFor, shuffled, withEmptyBooks } from './test-books.ts';

const books = withEmptyBooks();

const OPENING = 5000;
const WEEKS = 16;
const dayOf = (day: number) => addDays('2026-01-01', day);

interface Move {
  day: number;
  amount: number;
  /** Interest or a change of the market, and not money that was paid in or taken out. */
  isEarned: boolean;
}

/** Something happens every few days, but never on the last day of a week, when balances are told. */
function anyMoves(pick: Pick, earnings: number[]): Move[] {
  const days = Array.from({ length: WEEKS * 7 }, (_, day) => day).filter((day) => day % 7 && pick([0, 0, 1]));
  return days.map((day) => {
    const isEarned = pick([true, false]);
    return { day, isEarned, amount: pick(isEarned ? earnings : [300, 120, -90]) };
  });
}

const sum = (moves: Move[]) => moves.reduce((total, { amount }) => total + amount, 0);

// What a person does not record by itself, they tell when a balance asks for it. Both come late and in any order.
it.each([
  ['savings-account', [5, 12.5, 40], 1],
  ['savings-account', [5, 12.5, 40], 2],
  ['savings-account', [5, 12.5, 40], 3],
  ['uk-sipp', [400, -350, 90, -60], 1],
  ['uk-sipp', [400, -350, 90, -60], 2],
])('follows a %s that earns any of %j, however it is told of, seed %i', async (type, earnings, seed) => {
  const pick = pickerFor(seed);
  const moves = anyMoves(pick, earnings);
  books.goTo(dayOf(0));
  const id = await books.add(type, { value: String(OPENING) });
  const balanceDays = [0];
  const story: string[] = [];

  async function tell(event: object) {
    story.push(JSON.stringify(event));
    await accepted(books.record(id, event));
  }
  async function tellBalance(day: number, today: number) {
    if (balanceDays.includes(day)) return;
    const since = Math.max(...balanceDays.filter((earlier) => earlier < day));
    const asked = moves.filter((move) => !move.isEarned && move.day > since && move.day < day);
    const flows = asked.map(({ amount }) => ({
      direction: amount > 0 ? 'in' : 'out',
      amount: String(Math.abs(amount)),
    }));
    balanceDays.push(day);
    await tell({
      action: 'valuation',
      amount: String(OPENING + sum(moves.filter((move) => move.day < day))),
      date: day === today ? null : dayOf(day),
      flowsSince: flows.length > 0 ? 'some' : 'none',
      flows,
    });
  }

  const untold = new Set(moves.filter(({ isEarned }) => !isEarned || type === 'savings-account'));
  for (let today = 7; today <= WEEKS * 7; today += 7) {
    books.goTo(dayOf(today));
    const remembered = [...untold].filter(({ day }) => day < today && pick([true, false, false, false]));
    const records = remembered.map((move) => () => {
      untold.delete(move);
      const action = move.isEarned ? 'income' : move.amount > 0 ? 'deposit' : 'withdraw';
      return tell({ action, amount: String(Math.abs(move.amount)), date: dayOf(move.day) });
    });
    const day = pick([today, today, Math.max(7, today - 14), Math.max(7, today - 35)]);
    for (const act of shuffled([...records, () => tellBalance(day, today)], pick)) await act();
  }
  await tellBalance(WEEKS * 7, WEEKS * 7);

  const { value, facts } = await books.detail(id);
  const earned = sum(moves.filter(({ isEarned }) => isEarned));
  expect([value.native, facts.income12m.total], story.join('\n')).toEqual([
    String(OPENING + sum(moves)),
    String(Math.max(0, earned)),
  ]);
});
