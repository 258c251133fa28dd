import { dec, toDecimalString } from '@orvelle/wealth/decimal.ts';
import type { Dated } from '../ledger/entry.ts';
import { figure } from '../ledger/money.ts';
import { worthOn } from '../ledger/worth.ts';
import { scatter } from '../market/price-curve.ts';
import { unmistakable } from '../typed/figures.ts';
import { correct } from '../writes/correct.ts';
import { recordEvent } from '../writes/record-event.ts';
import { sell } from '../writes/sell.ts';
import { confirm } from '../writes/standing.ts';
import type { Story } from './story.ts';

const MONTHS = 24;

/** Months ago, oldest first: every `step`th of them from `first` down to `last`. */
const months = (first: number, last: number, step = 1) =>
  Array.from({ length: Math.floor((first - last) / step) + 1 }, (_, index) => first - index * step);

const inMonth = (month: string): Dated => ({ occurredOn: `${month}-01`, precision: 'MONTH' });

/** Two years of a family's books in euros, with one holding for each state that a screen can show. */
export function tellHousehold(story: Story) {
  tellHomes(story);
  tellShared(story);
  tellMortgage(story);
  tellAccounts(story);
  tellFunds(story);
  tellPension(story);
  tellVehicles(story);
  tellOthers(story);
}

function tellHomes({ open, record, ago }: Story) {
  open(ago(MONTHS), 'apartment', {
    type: 'primary-residence',
    name: 'Apartment, Lindenstrasse 14',
    value: '590000',
    cost: '465000',
    known: {
      acquired: inMonth('2017-06'),
      rate: { percent: '1.8', source: 'ESTIMATED' },
      attributes: { address: 'Lindenstrasse 14', area_sqm: '104', bedrooms: '3', tenure: 'Freehold' },
    },
  });
  for (const [monthsAgo, amount] of [
    [18, '594000'],
    [12, '601000'],
    [6, '606500'],
    [0, '612000'],
  ] as const)
    record(ago(monthsAgo, 4), 'apartment', { action: 'valuation', amount });

  open(ago(MONTHS), 'cabin', {
    type: 'second-holiday-home',
    name: 'Summer cabin, Öland',
    value: '1560000',
    currency: 'SEK',
    cost: '1150000',
    known: {
      sharePercent: '50',
      acquired: { occurredOn: '2019-01-01', precision: 'YEAR' },
      updateEveryDays: 90,
    },
  });
  record(ago(14), 'cabin', { action: 'valuation', amount: '1605000' });
  record(ago(0, 93), 'cabin', { action: 'valuation', amount: '1642800' });
}

/** Half of each belongs to a sister. The rent is told as the family receives it, without her half. */
function tellShared({ open, record, on, ago }: Story) {
  open(ago(MONTHS), 'rented-flat', {
    type: 'buy-to-let-residential',
    name: 'Rented flat, Hafenweg 3',
    value: '228000',
    cost: '171000',
    known: { sharePercent: '50', acquired: inMonth('2019-09') },
  });
  record(ago(12, 6), 'rented-flat', { action: 'valuation', amount: '233500' });
  record(ago(1, 6), 'rented-flat', { action: 'valuation', amount: '238000' });
  on(ago(1, 6), 'rented-flat', (desk, flat) =>
    correct(desk, flat, { paysAmount: '430', paysEvery: 'month' }),
  );

  open(ago(MONTHS), 'joint-account', {
    type: 'checking-account',
    name: 'Joint account',
    value: '3150',
    known: { sharePercent: '50', account: 'Hafenbank', attributes: { institution: 'Hafenbank' } },
  });
  for (const month of months(MONTHS - 1, 0))
    record(ago(month, 14), 'rented-flat', { action: 'income', amount: '430' });
  // No bank keeps this account up to date, and its last statement came months ago.
  for (const month of months(MONTHS - 1, 5))
    record(ago(month, 14), 'joint-account', { action: 'deposit', amount: '120' }, 'DOCUMENT');
}

function tellMortgage({ open, record, ago }: Story) {
  open(ago(MONTHS), 'mortgage', {
    type: 'residential-mortgage',
    name: 'Mortgage',
    value: '323670',
    expectedAnnualReturn: '2.15',
    known: { account: 'Nordbank', securedBy: ['apartment'], attributes: { term: '25' } },
  });
  for (const month of months(MONTHS - 1, 0))
    record(ago(month, 11), 'mortgage', { action: 'repay', amount: '1180' });
}

function tellAccounts({ open, record, on, ago }: Story) {
  const atNordbank = { account: 'Nordbank', attributes: { institution: 'Nordbank' } };
  open(ago(MONTHS), 'current-account', {
    type: 'checking-account',
    name: 'Current account',
    value: '15820.35',
    known: { ...atNordbank, bankAccountId: 'nordbank-current' },
  });
  for (const month of months(MONTHS - 1, 0)) {
    const amount = toDecimalString(dec(Math.round(1_700_000 + 240_000 * scatter('balance', month))).div(100));
    record(ago(month, 2), 'current-account', { action: 'valuation', amount }, 'SCREENSHOT');
  }

  open(ago(MONTHS), 'savings', {
    type: 'savings-account',
    name: 'Rainy-day savings',
    value: '31000',
    expectedAnnualReturn: '2.7',
    reinvests: true,
    known: { ...atNordbank, bankAccountId: 'nordbank-savings' },
  });
  for (const month of months(MONTHS - 1, 0)) {
    record(ago(month, 1), 'savings', { action: 'deposit', amount: '400' });
    on(ago(month, 25), 'savings', (desk, savings) => {
      const amount = unmistakable(savings.latest.value!.times('0.027').div(12));
      return recordEvent(desk, savings, { action: 'income', amount });
    });
  }
  record(ago(7, 9), 'savings', { action: 'withdraw', amount: '3600', note: 'New kitchen floor' });

  // These savings are held for a godchild, so the family's own share is zero. The missing rate of the dong
  // then does not hold up the family's figures.
  open(ago(0, 19), 'godchild', {
    type: 'foreign-currency-holding',
    name: "Linh's savings, held for her",
    value: '24000000',
    currency: 'VND',
    known: { sharePercent: '0' },
  });
}

/** Buys for a fixed sum at the day's price, as a savings plan does. */
function buyFor({ on }: Story, day: string, id: string, amount: string) {
  on(day, id, (desk, fund) => {
    const price = worthOn(desk.book, fund, day).native!.div(fund.latest.quantity!);
    const quantity = figure(dec(amount).div(price).toDecimalPlaces(3));
    return recordEvent(desk, fund, { action: 'buy', quantity, amount });
  });
}

function tellFunds(story: Story) {
  const { open, on, ago } = story;
  open(ago(MONTHS), 'world-fund', {
    type: 'index-mutual-fund',
    name: 'World index fund',
    quantity: '1500',
    cost: '112400',
    attributes: { isin: 'IE00B4L5Y983' },
    expectedAnnualReturn: '2.1',
    known: { account: 'Brokerage account', acquired: inMonth('2018-09') },
  });
  for (const month of months(MONTHS - 1, 0)) buyFor(story, ago(month, 8), 'world-fund', '1500');
  for (const month of months(21, 0, 3)) {
    on(
      ago(month, 16),
      'world-fund',
      (desk, fund) => {
        const amount = unmistakable(worthOn(desk.book, fund, desk.today).native!.times('0.021').div(4));
        return recordEvent(desk, fund, { action: 'income', amount });
      },
      'DOCUMENT',
    );
  }

  open(ago(MONTHS), 'bitcoin', {
    type: 'token-self-custody',
    name: 'Bitcoin',
    quantity: '0.32',
    cost: '9850',
    attributes: { ticker: 'BTC' },
    known: { acquired: inMonth('2021-02') },
  });
  buyFor(story, ago(9, 6), 'bitcoin', '3000');
  on(ago(0, 13), 'bitcoin', confirm);
}

function tellPension(story: Story) {
  const { open, on, ago } = story;
  const known = { account: 'Norrsken Pension', acquired: inMonth('2014-03'), updateEveryDays: 90 };
  open(ago(MONTHS), 'pension', {
    type: 'uk-workplace-pension',
    name: 'Workplace pension',
    value: '118000',
    expectedAnnualReturn: '4',
    known: { ...known, attributes: { provider: 'Norrsken Pension' } },
  });
  const inside = { ...known, parentId: 'pension' };
  open(ago(MONTHS), 'pension-equities', {
    type: 'equity-etf',
    name: 'Pension equities',
    quantity: '760',
    cost: '61200',
    attributes: { ticker: 'WRLD' },
    known: inside,
  });
  open(ago(MONTHS), 'pension-bonds', {
    type: 'government-bond',
    name: 'Pension bonds',
    quantity: '890',
    cost: '42300',
    attributes: { ticker: 'BOND' },
    expectedAnnualReturn: '2.4',
    known: inside,
  });
  for (const month of months(22, 1, 3)) buyFor(story, ago(month), 'pension-equities', '1200');
  on(ago(1), 'pension-bonds', confirm, 'DOCUMENT');
}

function tellVehicles({ open, record, on, ago }: Story) {
  open(ago(MONTHS), 'car', {
    type: 'car',
    name: 'Family car',
    value: '28500',
    cost: '36900',
    known: { acquired: inMonth('2022-04'), attributes: { year: '2022', mileage: '61000' } },
  });
  record(ago(13), 'car', { action: 'valuation', amount: '24800' });
  record(ago(2, 7), 'car', { action: 'valuation', amount: '21500' });

  open(ago(MONTHS), 'motorcycle', { type: 'motorcycle', name: 'Motorcycle', value: '4200', cost: '6800' });
  on(ago(0, 21), 'motorcycle', (desk, motorcycle) =>
    sell(desk, motorcycle, { amount: '3900', proceeds: { to: 'none' } }),
  );
}

function tellOthers({ open, record, ago }: Story) {
  open(ago(7), 'loan-to-elin', {
    type: 'loan-to-friend-family',
    name: 'Loan to Elin',
    value: '8000',
    known: { attributes: { borrower: 'Elin' } },
  });
  for (const month of months(5, 1, 2))
    record(ago(month, 3), 'loan-to-elin', { action: 'withdraw', amount: '500' });

  open(ago(16), 'gold', {
    type: 'gold-bullion',
    name: 'Gold coins',
    quantity: '2',
    value: '5300',
    known: { account: 'Brokerage account', notOnStatementSince: ago(0, 16) },
  });
  record(ago(1, 16), 'gold', { action: 'valuation', amount: '6050' }, 'DOCUMENT');
}
