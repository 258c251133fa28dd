import { addDays, addMonths, dateParts, utcDate, wholeDays } from '@orvelle/wealth/calendar.ts';
import { dec } from '@orvelle/wealth/decimal.ts';
import { memoize } from '@orvelle/wealth/memoize.ts';
import type { BankAccountKind } from '@orvelle/wealth/vocab/banks.ts';
import type { DaySpan } from '@orvelle/wealth/wire/spending.ts';
import { daysBetween } from '../wealth/ledger/days.ts';
import { figure } from '../wealth/ledger/money.ts';
import { convert } from '../wealth/market/exchange-rates.ts';
import { scatter } from '../wealth/market/price-curve.ts';
import type { PaymentKind } from './built-in-categories.ts';
import type { Booking } from './spending-store.ts';

export interface InventedAccount {
  /** Accounts of one seed get the same transactions. */
  seed: string;
  kind: BankAccountKind;
  currency: string;
  /** The day from which the price rise, the double charge and the journeys are counted back. */
  connectedOn: string;
}

/** The amount is in euros, unless `currency` names another. */
interface Payment extends Partial<Pick<Booking, 'currency' | 'ownMove' | 'description'>> {
  name: string;
  amount: string;
  kind: PaymentKind | null;
  /** The bank's text matches no known merchant. */
  isPerson?: boolean;
}

type Shop = [name: string, kind: PaymentKind | null, usualEuros: number, daysInTen: number];

const SHOPS: Shop[] = [
  ['Marktkorb', 'groceries', 58, 3.4],
  ['Grünwerk Bio', 'groceries', 31, 1.4],
  ['Café Lindblüte', 'eating', 8, 3],
  ['Trattoria Selva', 'eating', 64, 0.8],
  ['Stadtlinie', 'transport', 4, 2.4],
  ['Voltana Fuel', 'fuel', 66, 0.8],
  ['Apotheke am Tor', 'health', 19, 0.6],
  ['Kaufhaus Merlan', 'shopping', 74, 0.8],
  ['Bauhof Tessin', 'shopping', 46, 0.4],
  ['Lichtspiele Nova', 'leisure', 27, 0.4],
  ['Kiosk 24', null, 6, 0.6],
];

const ownMove = (name: string, amount: string): Payment => ({
  name,
  amount,
  kind: 'moves',
  ownMove: true,
  isPerson: true,
  description: 'Standing order',
});

const MOVE_DAY = 27;

/** By the day of the month. */
const MONTHLY: [number, Payment][] = [
  [1, { name: 'Hausverwaltung Linde', amount: '-345', kind: 'home' }],
  [2, { name: 'Mortgage payment', amount: '-1180', kind: 'home', isPerson: true }],
  [3, { name: 'Stadtwerke Aue', amount: '-138', kind: 'bills' }],
  [5, { name: 'Kraftraum Gym', amount: '-39.9', kind: 'subscriptions' }],
  [8, { name: 'Klangwelle Music', amount: '-10.99', kind: 'subscriptions' }],
  [10, { name: 'Funkturm Mobile', amount: '-44.95', kind: 'bills' }],
  [15, { name: 'Ingrid Holm', amount: '-120', kind: null, isPerson: true, description: 'Piano lessons' }],
  [18, { name: 'Wolkenfach Storage', amount: '-2.99', currency: 'USD', kind: 'subscriptions' }],
  [21, { name: 'Cash machine', amount: '-100', kind: 'cash', isPerson: true }],
  [
    25,
    { name: 'Halvard Engineering', amount: '5240', kind: 'salary', isPerson: true, description: 'Salary' },
  ],
  [MOVE_DAY, ownMove('To savings', '-400')],
  [28, { name: 'Account fee', amount: '-6.9', kind: 'fees', isPerson: true }],
];

/**
 * What a second bank's everyday account has in the place of a salary. It pays for the purchases there and for what
 * that bank's savings account receives.
 */
const AT_SECOND_BANK: [number, Payment][] = [
  [24, { name: 'Atelier Norden', amount: '2150', kind: 'salary', isPerson: true, description: 'Fees' }],
  [MOVE_DAY, ownMove('To savings', '-400')],
];

const TWICE: Payment = { name: 'Schuhhaus Brandt', amount: '-89.95', kind: 'shopping' };

/** By how many days before the account was connected they were made. VND has no rate. */
const ONCE: [number, Payment][] = [
  [3, { name: 'Sen Vàng Gifts', amount: '-850000', currency: 'VND', kind: 'shopping' }],
  [6, { name: 'Ölands Lanthandel', amount: '-642.5', currency: 'SEK', kind: 'groceries' }],
  [9, TWICE],
  [9, TWICE],
  [16, { name: 'Kaufhaus Merlan', amount: '49.9', kind: 'refunds', description: 'Refund' }],
  [34, { name: 'Werkstatt Dahl', amount: '-684.2', kind: 'transport' }],
  [131, { name: 'Strandhotell Viken', amount: '-9480', currency: 'SEK', kind: 'travel' }],
  [138, { name: 'Ostsee Ferries', amount: '-412', kind: 'travel' }],
  [212, { name: 'Dielenwerk Floors', amount: '-3600', kind: 'home' }],
];

const PRICE_RISE_MONTHS_AGO = 3;

const dayNumber = memoize((day: string) => wholeDays('2000-01-01', day));

const merchantId = memoize((name: string) =>
  name
    .normalize('NFD')
    .toLowerCase()
    .replaceAll(' ', '-')
    .replace(/[^\w-]/g, ''),
);

/** From 0 to 1, the same for the same account, day and name. */
const chance = (seed: string, day: string, name: string) =>
  (scatter(`${seed} ${name}`, dayNumber(day)) + 1) / 2;

function purchase(seed: string, day: string, [name, kind, usualEuros]: Shop, draw = ''): Payment {
  const cents = Math.round(usualEuros * (40 + 120 * chance(seed, day, `${name} price${draw}`)));
  return { name, kind, amount: figure(dec(`-${cents}e-2`)) };
}

const everyday = (seed: string, day: string): Payment[] => [
  purchase(seed, day, ['Bäckerei Korn', 'groceries', utcDate(day).getUTCDay() === 6 ? 14 : 5, 10]),
  ...SHOPS.filter(([name, , , daysInTen]) => chance(seed, day, name) * 10 < daysInTen).map((shop) =>
    purchase(seed, day, shop),
  ),
];

function paymentsOn({ seed, kind, connectedOn }: InventedAccount, day: string): Payment[] {
  const dayOfMonth = dateParts(day).day;
  const due = (list: [number, Payment][], number: number) =>
    list.filter(([on]) => on === number).map(([, payment]) => payment);

  if (kind === 'SAVINGS') {
    const interest = figure(dec(8000 + Math.round(900 * chance(seed, day, 'interest'))).div(100));
    return due(
      [
        [1, { name: 'Interest', amount: interest, kind: 'interest', isPerson: true }],
        [MOVE_DAY, ownMove('From current account', '400')],
      ],
      dayOfMonth,
    );
  }
  if (kind !== 'CHECKING') return [...everyday(seed, day), ...due(AT_SECOND_BANK, dayOfMonth)];
  const films = day > addMonths(connectedOn, -PRICE_RISE_MONTHS_AGO) ? '-15.99' : '-12.99';
  return [
    ...due([...MONTHLY, [12, { name: 'Bildstrom Films', amount: films, kind: 'subscriptions' }]], dayOfMonth),
    ...due(ONCE, dayNumber(connectedOn) - dayNumber(day)),
    ...everyday(seed, day),
  ];
}

function book(account: InventedAccount, day: string, reference: string, payment: Payment): Booking {
  const { name, amount, currency, kind, isPerson } = payment;
  // At one day's rate, so that a subscription costs the same each month.
  const converted =
    currency || account.currency === 'EUR'
      ? null
      : convert(dec(amount), 'EUR', account.currency, account.connectedOn);
  return {
    reference,
    day,
    status: 'BOOKED',
    amount: figure(converted) ?? amount,
    currency: currency ?? account.currency,
    ownMove: payment.ownMove ?? false,
    merchant: isPerson ? null : { id: merchantId(name), name },
    counterpartyName: name,
    description: payment.description ?? (isPerson ? null : `${name.toUpperCase()} ${reference}`),
    kind,
  };
}

/**
 * What a bank would hand over for these days, oldest first. A day always gives the same, so spans may
 * overlap. The last payment of the last day is pending, until a later span holds that day too.
 */
export function inventBookings(account: InventedAccount, { from, to }: DaySpan): Booking[] {
  const bookings = daysBetween(from, to).flatMap((day) =>
    paymentsOn(account, day).map((payment, index) =>
      book(account, day, `${day.replaceAll('-', '')}-${index + 1}`, payment),
    ),
  );
  const last = bookings.at(-1);
  if (last && account.kind !== 'SAVINGS') last.status = 'PENDING';
  return bookings;
}

/** Invents `count` further purchases, spread evenly over the days. */
export function inventPurchases(account: InventedAccount, { from, to }: DaySpan, count: number): Booking[] {
  const days = wholeDays(from, to) + 1;
  return Array.from({ length: count }, (_, index) => {
    const day = addDays(to, -(index % days));
    const shop = SHOPS[index % SHOPS.length]!;
    return book(account, day, `more-${index}`, purchase(account.seed, day, shop, String(index)));
  });
}
