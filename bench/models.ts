// Runs in a process of its own. One that has loaded the other benchmarks gives new objects so much room
// that they miss the processor's cache, which no page does.
import { report } from './benchmark.ts';
import { formattingBenchmark } from './formatting.ts';
import { holdingsModelBenchmark } from './holdings-model.ts';

await report(formattingBenchmark());
await report(holdingsModelBenchmark());
