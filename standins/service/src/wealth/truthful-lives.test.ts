import { addDays, addMonths } from '@orvelle/wealth/calendar.ts';
import type { NetWorthSeries } from '@orvelle/wealth/wire/dashboard.ts';
import { expect, it } from 'vitest';
import type { WholeRecord } from '../export/record.ts';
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

const sum = (moves: { amount: number }[]) => moves.reduce((total, { amount }) => total + amount, 0);

/** Says what went in and out since the balance before. */
function answerOf(moves: { amount: number }[]) {
  const flows = moves.map(({ amount }) => ({
    direction: amount > 0 ? 'in' : 'out',
    amount: String(Math.abs(amount)),
  }));
  return { flowsSince: flows.length > 0 ? 'some' : 'none', flows };
}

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
    balanceDays.push(day);
    await tell({
      action: 'valuation',
      amount: String(OPENING + sum(moves.filter((move) => move.day < day))),
      date: day === today ? null : dayOf(day),
      ...answerOf(asked),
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

// On the last evening of a month, its interest is still to come. The statement brings that days later, and asks for the
// money since the balance before that date. Whoever has typed the evening's may answer for the time since then instead.
it.each([
  ['savings-account', 1],
  ['savings-account', 2],
  ['savings-account', 3],
  ['residential-mortgage', 1],
  ['residential-mortgage', 2],
])(
  'finds the interest of each night between an evening and a statement of a %s, seed %i',
  async (type, seed) => {
    const pick = pickerFor(seed);
    const id = await books.openOnNewYear(type, { value: String(OPENING) });
    const story: string[] = [];
    let held = OPENING;
    let earned = 0;

    async function tell(figures: number[], write: (figure: string) => ReturnType<typeof books.record>) {
      for (const figure of figures) {
        story.push(String(figure));
        await accepted(write(String(figure)));
      }
    }
    for (let month = 1; month <= 12; month++) {
      const lastDay = addDays(addMonths('2026-01-01', month), -1);
      const moved = [{ amount: pick([0, 300, 200]) }, { amount: pick([0, -90, -500]) }];
      held += type === 'savings-account' ? sum(moved) : -sum(moved);
      books.goTo(`${lastDay}T19:00:00Z`);
      const evening = pick([[], [held], [held], [held * 10, held], [held * 10], [Math.floor(held / 10)]]);
      await tell(evening, (value) => books.patch(id, { value }));

      const interest = pick([4, 12.5, 31]);
      held += interest;
      earned += interest;
      books.goTo(addDays(lastDay, pick([1, 3, 9])));
      const named = evening.at(-1) === held - interest ? pick([moved, []]) : moved;
      const answer = answerOf(named.filter(({ amount }) => amount));
      await tell(pick([[held], [held, held], [held + 2, held], [held - 2, held]]), (amount) =>
        books.record(id, {
          action: 'valuation',
          amount,
          date: pick([lastDay, lastDay.slice(0, 7)]),
          ...answer,
        }),
      );
    }

    const { holdings } = await books.get<WholeRecord>('/export?format=json');
    const rows = holdings[0]!.entries.filter(({ kind }) => kind === 'INCOME' || kind === 'INTEREST');
    expect(
      [holdings[0]!.value, sum(rows.map(({ amount }) => ({ amount: Number(amount) })))],
      story.join(' '),
    ).toEqual([String(held), earned]);
  },
);

interface Held {
  type: string;
  /** What there is on January 1: money, or the nominal of a bond. A debt is below zero. */
  opening: number;
  /** In percent of the nominal. */
  price?: number;
  /** Interest of each month, of which only the balance tells. */
  interest?: number;
  yourShare?: number;
}

interface Life {
  holdings: Record<string, Held>;
  months: [dayOfMonth: number, name: string, amount: number][];
}

const LIVES = {
  'salary, rent and a card': {
    holdings: {
      Giro: { type: 'checking-account', opening: 1800 },
      Savings: { type: 'savings-account', opening: 7000, interest: 12.5 },
      Card: { type: 'credit-card', opening: -2600 },
    },
    months: [
      [1, 'Giro', -1100],
      [3, 'Giro', -400],
      [3, 'Card', 400],
      [12, 'Card', -400],
      [12, 'Card', -150],
      [12, 'Card', 250],
      [12, 'Giro', -250],
      [25, 'Giro', 2600],
      [25, 'Giro', -300],
      [25, 'Savings', 300],
      [25, 'Giro', -200],
      [25, 'Savings', 200],
    ],
  },
  'a house that is let': {
    holdings: {
      Rents: { type: 'checking-account', opening: 5200 },
      Loan: { type: 'buy-to-let-mortgage', opening: -160000, interest: -496 },
    },
    months: [
      [1, 'Rents', 1250],
      [1, 'Rents', -780],
      [1, 'Loan', 780],
      [1, 'Rents', 880],
    ],
  },
  'a bond in percent': {
    holdings: {
      Giro: { type: 'checking-account', opening: 50000 },
      Bond: { type: 'government-bond', opening: 50000, price: 98.5 },
    },
    months: [
      [5, 'Giro', -9850],
      [5, 'Bond', 10000],
      [17, 'Giro', 3940],
      [17, 'Bond', -4000],
    ],
  },
  'friends who lend and share': {
    holdings: {
      Joint: { type: 'savings-account', opening: 4000, interest: 8, yourShare: 50 },
      Lent: { type: 'loan-to-friend-family', opening: 1200 },
      Owed: { type: 'family-friend-borrowing', opening: -900 },
    },
    months: [
      [7, 'Joint', 100],
      [7, 'Lent', -100],
      [9, 'Joint', -150],
      [9, 'Owed', 150],
      [15, 'Joint', 400],
    ],
  },
} satisfies Record<string, Life>;

const STATEMENT_DAY = 25;
/** Days are counted from January 1, which is 0. */
const MONTH_ENDS = [30, 58, 89, 119];
const LAST_DAY = 139;
const dayOfMonth = (day: number) => Number(dayOf(day).slice(8));
const typed = (amount: number) => Math.abs(amount).toLocaleString('en-US');

// On a day with payments, people look up their balances before, between and after them, and type them at once. The
// payments wait on a pile, together with the statements, and each evening some of the pile is recorded in any order.
// A moment is a day and the part of it that has gone.
it.each<[keyof typeof LIVES, seed: number]>([
  ['salary, rent and a card', 1],
  ['salary, rent and a card', 2],
  ['salary, rent and a card', 5],
  ['salary, rent and a card', 8],
  ['a house that is let', 4],
  ['a house that is let', 5],
  ['a house that is let', 20],
  ['a bond in percent', 2],
  ['a bond in percent', 3],
  ['a bond in percent', 6],
  ['a bond in percent', 11],
  ['friends who lend and share', 1],
  ['friends who lend and share', 3],
  ['friends who lend and share', 4],
  ['friends who lend and share', 5],
])('knows each figure of a life with %s, seed %i', async (life, seed) => {
  const { holdings, months }: Life = LIVES[life];
  const pick = pickerFor(seed);
  const ids: Record<string, string> = {};
  const moves: { name: string; at: number; amount: number; isEarned: boolean }[] = [];
  const figures: { name: string; at: number }[] = [];
  const story: string[] = [];
  let now = 0;

  const movesOf = (name: string, from: number, to: number) =>
    moves.filter((move) => move.name === name && move.at > from && move.at <= to);
  const heldAt = (name: string, moment: number) => holdings[name]!.opening + sum(movesOf(name, 0, moment));
  const worthAt = (name: string, moment: number) =>
    (heldAt(name, moment) * (holdings[name]!.price ?? 100)) / 100;
  const netWorthAt = (moment: number) =>
    sum(
      Object.entries(holdings).map(([name, { yourShare = 100 }]) => ({
        amount: (worthAt(name, moment) * yourShare) / 100,
      })),
    );

  /** A refusal that offers two dates asks whether a figure of that day holds this: the first date says that it does. */
  async function tell(name: string, at: number, event: object) {
    const day = Math.floor(at);
    function record(date: string | null) {
      story.push(`${dayOf(Math.floor(now))} ${name} ${JSON.stringify({ ...event, date })}`);
      return books.record(ids[name]!, { ...event, date });
    }
    const first = record(day < Math.floor(now) ? dayOf(day) : null);
    const { details } = (await first).body as { details?: { dates: object } };
    const isHeld = figures.some((figure) => figure.name === name && figure.at > at && figure.at < day + 1);
    await accepted(details ? record(Object.keys(details.dates)[isHeld ? 0 : 1]!) : first);
  }

  function tellMove(name: string, at: number, amount: number) {
    const { opening, price } = holdings[name]!;
    const [up, down] = price ? ['buy', 'sell'] : opening < 0 ? ['repay', 'borrow'] : ['deposit', 'withdraw'];
    const action = amount > 0 ? up : down;
    if (!price) return tell(name, at, { action, amount: typed(amount) });
    const remainingValue = amount < 0 ? `${price}%` : undefined;
    return tell(name, at, { action, quantity: typed(amount), unitPrice: `${price}%`, remainingValue });
  }

  async function tellFigure(name: string, at: number) {
    const { price, interest } = holdings[name]!;
    const held = typed(heldAt(name, at));
    if (price) await tell(name, at, { action: 'adjust', quantity: held, remainingValue: `${price}%` });
    else {
      // The dialog asks for the money since the balance before. For an earlier day, that is one of another day.
      const end = at < Math.floor(now) ? Math.floor(at) : at;
      const before = figures.filter((figure) => figure.name === name && figure.at < end);
      const since = Math.max(0, ...before.map((figure) => figure.at));
      const answer = answerOf(movesOf(name, since, at).filter(({ isEarned }) => !isEarned));
      const isAnswered = interest || pick([true, false]);
      await tell(name, at, { action: 'valuation', amount: held, ...(isAnswered && answer) });
    }
    figures.push({ name, at });
  }

  books.goTo(dayOf(0));
  for (const [name, { type, opening, price, yourShare = 100 }] of Object.entries(holdings)) {
    const quantity = price && String(opening);
    ids[name] = await books.add(type, { name, quantity, value: String(Math.abs(worthAt(name, 0))) });
    if (yourShare < 100) await accepted(books.patch(ids[name], { yourShare: String(yourShare) }));
  }

  type Act = () => void | Promise<void>;
  const pile = new Set<Act>();
  async function inAnyOrder(acts: Act[]) {
    for (const act of shuffled(acts, pick)) {
      now += 0.01;
      await act();
    }
  }
  for (let day = 1; day <= LAST_DAY; day++) {
    now = day;
    books.goTo(dayOf(day));
    const moving = months.filter(([on]) => on === dayOfMonth(day));
    const acts = moving.map(([, name, amount]) => () => {
      const at = now;
      moves.push({ name, at, amount, isEarned: false });
      pile.add(() => tellMove(name, at, amount));
    });
    const names = moving.length > 0 ? Object.keys(holdings) : [];
    const lookedUp = [...names, ...names].filter(() => pick([true, false, false]));
    await inAnyOrder([...acts, ...lookedUp.map((name) => () => tellFigure(name, now))]);
    if (dayOfMonth(day) === STATEMENT_DAY)
      for (const [name, { interest = 0 }] of Object.entries(holdings)) {
        moves.push({ name, at: now, amount: interest, isEarned: true });
        if (interest || pick([true, false])) pile.add(() => tellFigure(name, day + 0.99));
      }
    const evening = [...pile].filter(() => day === LAST_DAY || pick([true, true, false]));
    for (const act of evening) pile.delete(act);
    await inAnyOrder(evening);
  }

  const { points } = await books.get<NetWorthSeries>(`/series?from=${dayOf(0)}&to=${dayOf(LAST_DAY)}&step=1`);
  expect(
    MONTH_ENDS.map((day) => points[day]!.netWorth),
    story.join('\n'),
  ).toEqual(MONTH_ENDS.map((day) => String(netWorthAt(day + 1))));
  for (const [name, { interest = 0, yourShare = 100 }] of Object.entries(holdings)) {
    const { value, facts } = await books.detail(ids[name]!);
    expect([name, value.native, facts.income12m.total], story.join('\n')).toEqual([
      name,
      String(Math.abs(worthAt(name, now))),
      String(Math.max(0, (interest * MONTH_ENDS.length * yourShare) / 100)),
    ]);
  }
});
