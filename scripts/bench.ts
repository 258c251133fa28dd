import { startService } from '@orvelle/service-standin/service.ts';
import { report } from '../bench/benchmark.ts';
import { formattingBenchmark } from '../bench/formatting.ts';
import { startBenchmark } from '../bench/start.ts';
import { openTableBenchmark } from '../bench/table.ts';
import { reportTransport } from '../bench/transport.ts';
import { build } from './build.ts';

await report(formattingBenchmark());

const tables = await openTableBenchmark();
await report(tables.benchmark);
await tables.close();

await build();
const service = await startService();
const apiUrl = `${service.origin}/api`;

await report(startBenchmark(apiUrl));

await reportTransport();

await service.close();
