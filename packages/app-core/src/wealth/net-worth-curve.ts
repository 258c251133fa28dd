// The service's series as the points that the net-worth chart draws.
import { dec } from '@orvelle/wealth/decimal.ts';
import type { FirstRecorded, NetWorthPoint } from '@orvelle/wealth/wire/dashboard.ts';
import type { Translate } from '../i18n/t-dynamic.ts';
import { formatIndexTick, INDEX_BASE } from './chart-axis.ts';
import type { MoneyFormatOptions } from './format.ts';
import { type ChartPoint, seriesPoints } from './shape.ts';

/** A tooltip has one decimal, whatever the axis steps by. */
const TOOLTIP_INDEX_STEP = 0.1;

/** How many holdings one marker names; the rest are counted. */
const FIRST_RECORDED_NAMES = 5;

export interface NetWorthCurvePoint extends ChartPoint {
  /** The value, with the first point's taken as 100. */
  index: number;
  indexLabel: string;
  /** Names the holdings that entered the books at this point, so that nobody takes the step for a gain. */
  firstRecorded: string | null;
}

type Arrivals = Pick<FirstRecorded, 'count' | 'names'>;

/**
 * Which holdings entered the books at which point of the line, by the point's index. The first point is left
 * out, since the line has no step where it starts.
 */
export function firstRecordedByPoint(
  dates: readonly string[],
  days: readonly FirstRecorded[],
): Map<number, Arrivals> {
  const byPoint = new Map<number, Arrivals>();
  for (const day of days.toSorted((a, b) => a.date.localeCompare(b.date))) {
    const point = dates.findIndex((date) => date >= day.date);
    if (point <= 0) continue;
    const { count, names } = byPoint.get(point) ?? { count: 0, names: [] };
    byPoint.set(point, { count: count + day.count, names: [...names, ...day.names] });
  }
  return byPoint;
}

function markerLine({ count, names }: Arrivals, t: Translate): string {
  const named = names.slice(0, FIRST_RECORDED_NAMES);
  const joined = named.join(', ');
  const more = count - named.length;
  return t('wealth.dashboard.first_recorded', {
    count,
    names: more > 0 ? t('wealth.dashboard.first_recorded_more', { names: joined, more }) : joined,
  });
}

/** A day whose worth is unknown is left out, and the line opens on the first day above zero. */
function drawnRows(rows: readonly NetWorthPoint[]) {
  const known = rows.flatMap(({ date, netWorth }) => (netWorth == null ? [] : [{ date, netWorth }]));
  const opening = known.findIndex(({ netWorth }) => dec(netWorth).gt(0));
  return opening === -1 ? [] : known.slice(opening);
}

export function netWorthCurve(
  series: { points: readonly NetWorthPoint[]; firstRecorded?: readonly FirstRecorded[] | null },
  currency: string,
  options: MoneyFormatOptions,
  t: Translate,
): NetWorthCurvePoint[] {
  const points = seriesPoints(drawnRows(series.points), currency, options);
  const markers = firstRecordedByPoint(
    points.map(({ date }) => date),
    series.firstRecorded ?? [],
  );
  const base = points[0]?.value;
  return points.map((point, position) => {
    const index = base ? (point.value / base) * INDEX_BASE : INDEX_BASE;
    const change = formatIndexTick(index, { locale: options.locale, step: TOOLTIP_INDEX_STEP });
    const arrivals = markers.get(position);
    return {
      ...point,
      index,
      indexLabel: `${point.label} · ${change}`,
      firstRecorded: arrivals ? markerLine(arrivals, t) : null,
    };
  });
}
