// The local agent runtime. The host forks it to serve the local API, and starts it in a terminal to run a CLI there.
import { messageOf } from '@orvelle/agent-core/message-of.ts';
import { log } from './log.ts';
import { serve } from './serve.ts';

// The host that reads it may be gone long before the runtime.
process.stderr.on('error', () => {});

serve().catch((error) => {
  log(messageOf(error));
  process.exit(1);
});
