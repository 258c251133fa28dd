import { type DecimalString, dec, pct } from '@orvelle/wealth/decimal.ts';
import { type GrowthRange, rangeStart } from '@orvelle/wealth/ranges.ts';
import type { Contributions, IncomePoint, InvestmentsQuery } from '@orvelle/wealth/wire/investments.ts';
import { formatCompactMoney, formatMoney, formatPercent, type MoneyFormatOptions, toneOf } from './format.ts';

const RATE_DIGITS = 1;
const SHARE_DIGITS = 1;

export function investmentsQuery(range: GrowthRange, to: string): InvestmentsQuery {
  const from = rangeStart(range, to);
  return from ? { from, to } : { to };
}

/** A rate or a move in per cent, as the investments page writes it. */
export const formatReturn = (
  percent: DecimalString | null | undefined,
  { locale, dash }: MoneyFormatOptions,
) => (percent == null ? dash : formatPercent(percent, { locale, maximumFractionDigits: RATE_DIGITS }));

export function signedFigure(amount: DecimalString, currency: string, options: MoneyFormatOptions) {
  const tone = toneOf(amount);
  return { tone, text: `${tone === 'positive' ? '+' : ''}${formatCompactMoney(amount, currency, options)}` };
}

/** Null without recorded flows: then nobody can say how much of a move was growth. */
export const growthOf = ({ hasFlows, growthBase }: Contributions) => (hasFlows ? growthBase : null);

export const contributionsShown = (
  split: Contributions,
): split is Contributions & { deltaBase: DecimalString } =>
  split.deltaBase != null && (growthOf(split) != null || !dec(split.deltaBase).isZero());

export interface IncomeBar {
  date: string;
  value: number;
  /** The exact figure, for the tooltip. */
  label: string;
}

export const moneyBars = (points: readonly IncomePoint[], currency: string, options: MoneyFormatOptions) =>
  points.map(
    ({ date, amount }): IncomeBar => ({
      date,
      value: Number(amount),
      label: formatMoney(amount, currency, options),
    }),
  );

/**
 * Each bar as its share of all that was received. An index that starts from the first bar, as curves have it,
 * would mostly divide by zero.
 */
export const shareBars = (points: readonly IncomePoint[], total: DecimalString, locale: string) =>
  points.map(({ date, amount }): IncomeBar => {
    const share = pct(amount, total);
    const label = formatPercent(share, { locale, maximumFractionDigits: SHARE_DIGITS });
    return { date, value: share.toNumber(), label };
  });
