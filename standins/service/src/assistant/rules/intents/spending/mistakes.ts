import { addDays } from '@orvelle/wealth/calendar.ts';
import { sumDecimals } from '@orvelle/wealth/decimal.ts';
import { bullets, dayInWords, type Plan, paragraphs } from '../../plan.ts';
import {
  asBooked,
  type Payment,
  paymentsOf,
  refundsFor,
  refundsInWords,
  spanInWords,
  type Totals,
} from './reads.ts';
import { repeatingCharges, riseInWords } from './repeating.ts';

const DAYS = 45;

function cameBack(payments: Payment[], refunds: Payment[]) {
  const isSameCurrency = refunds.every(({ currency }) => currency === payments[0]?.currency);
  const totalOf = (all: Payment[]) =>
    sumDecimals(all.map(({ booked, cost }) => (isSameCurrency ? booked : cost)));
  // In another currency the whole amount comes back at another day's rate, a little more or less.
  return totalOf(refunds).gte(totalOf(payments).times(isSameCurrency ? 1 : 0.95));
}

export function* checkMistakes(totals: Totals): Plan {
  const span = { from: addDays(totals.dataTo, 1 - DAYS), to: totals.dataTo };
  const payments = yield* paymentsOf(span);
  const alike = Map.groupBy(payments, (payment) => `${payment.day} ${payment.name} ${asBooked(payment)}`);
  const received = yield* paymentsOf(span, 'IN');
  const doubles = [...alike.values()]
    .filter((same) => same.length > 1)
    .map((same) => {
      const { day, name } = same[0]!;
      const refunds = refundsFor(same, payments, received);
      const returned = refunds.length > 0 ? ` ${refundsInWords(refunds)}.` : '';
      const advice = cameBack(same.slice(1), refunds) ? '' : ' If you bought once, ask for the rest back.';
      return `${dayInWords(day)}, ${name}, ${asBooked(same[0]!)}: charged ${same.length} times on one day.${returned}${advice}`;
    });
  const { charges } = yield* repeatingCharges(totals);
  const rises = charges.flatMap(({ latest, rise }) =>
    rise ? `${latest.name} ${riseInWords(rise)}. Check that you were told.` : [],
  );
  const findings = [...doubles, ...rises];
  return paragraphs(
    `I checked ${payments.length} payments from ${spanInWords(span)} for double charges, and the monthly ones for price rises.`,
    findings.length > 0 ? bullets(findings) : 'I found none.',
  );
}
