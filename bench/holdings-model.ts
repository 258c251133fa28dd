import { groupHoldings, holdingsTotals } from '@orvelle/app-core/wealth/holdings/list-groups.ts';
import { toListRow } from '@orvelle/app-core/wealth/holdings/list-row.ts';
import { testHolding } from '@orvelle/app-core/wealth/holdings/test-holding.ts';
import { SUPERCLASSES } from '@orvelle/wealth/vocab/superclasses.ts';
import type { Benchmark } from './benchmark.ts';
import { formattingBenchmark, sampleAmounts } from './formatting.ts';

export function holdingsModelBenchmark(): Benchmark {
  const items = sampleAmounts().map((base, index) =>
    testHolding(`Holding ${index}`, {
      base,
      superclass: SUPERCLASSES[index % SUPERCLASSES.length],
      yourSharePercent: index % 10 === 0 ? '33.33' : '100',
    }),
  );
  return {
    name: 'Summing and grouping 10,000 holdings',
    target: 1,
    runs: 30,
    subject: {
      name: 'read, then totals and subtotals, every tenth by a share',
      async measureMs() {
        const start = performance.now();
        holdingsTotals(groupHoldings(items.map(toListRow)));
        return performance.now() - start;
      },
    },
    reference: { ...formattingBenchmark().subject, name: 'formatting their amounts' },
  };
}
