import { addDays } from '@orvelle/wealth/calendar.ts';
import { bullets, dayInWords, type Plan, paragraphs } from '../../plan.ts';
import { asBooked, paymentsOf, refundsFor, refundsInWords, spanInWords, type Totals } from './reads.ts';
import { repeatingCharges, riseInWords } from './repeating.ts';

const DAYS = 45;

export function* checkMistakes(totals: Totals): Plan {
  const span = { from: addDays(totals.dataTo, 1 - DAYS), to: totals.dataTo };
  const payments = yield* paymentsOf(span);
  const alike = Map.groupBy(payments, (payment) => `${payment.day} ${payment.name} ${asBooked(payment)}`);
  const received = yield* paymentsOf(span, 'IN');
  const doubles = [...alike.values()]
    .filter((same) => same.length > 1)
    .map(([payment, ...again]) => {
      const { day, name, booked, currency } = payment!;
      const refunds = refundsFor([payment!], received).filter(
        (refund) => refund.currency === currency && refund.booked.eq(booked),
      );
      const returned = refunds.length > 0 ? ` ${refundsInWords(refunds)}.` : '';
      const advice = refunds.length < again.length ? ' If you bought once, ask for the rest back.' : '';
      return `${dayInWords(day)}, ${name}, ${asBooked(payment!)}: charged ${again.length + 1} times on one day.${returned}${advice}`;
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
