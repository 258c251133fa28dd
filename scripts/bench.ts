import { execFileSync } from 'node:child_process';
import { join } from 'node:path';
import { report } from '../bench/benchmark.ts';
import { reportChat } from '../bench/chat.ts';
import { openDashboardBenchmark } from '../bench/dashboard.ts';
import { reportHoldingsList } from '../bench/holdings-list.ts';
import { reportLedger } from '../bench/ledger.ts';
import { reportMemory } from '../bench/memory.ts';
import { reportNavigation } from '../bench/navigation.ts';
import { reportPalette } from '../bench/palette.ts';
import { reportSpending } from '../bench/spending.ts';
import { reportStart } from '../bench/start.ts';
import { openTableBenchmark } from '../bench/table.ts';
import { reportTerminal } from '../bench/terminal.ts';
import { reportToolCall } from '../bench/tool-call.ts';
import { reportTransport } from '../bench/transport.ts';
import { reportWidgetSizes } from '../bench/widgets.ts';
import { build } from './build.ts';

execFileSync(process.execPath, [join(import.meta.dirname, '../bench/models.ts')], { stdio: 'inherit' });

await reportLedger();

const tables = await openTableBenchmark();
await report(tables.benchmark);
await tables.close();

await build();
reportWidgetSizes();
await reportStart();

await reportHoldingsList();
await reportSpending();

await reportNavigation();
await reportPalette();
await reportChat();
await reportMemory();

const dashboard = await openDashboardBenchmark();
await report(dashboard.benchmark);
await dashboard.close();

await reportToolCall();
await reportTerminal();

await reportTransport();
