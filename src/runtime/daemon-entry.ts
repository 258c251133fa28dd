// The local agent runtime. The host forks it to serve the local API, and starts it in a terminal to run a CLI there.
import { messageOf } from '@orvelle/agent-core/message-of.ts';
import { closeInheritedTerminals } from './inherited-terminals.ts';
import { log } from './log.ts';
import { serve } from './serve.ts';
import { runTerminal } from './terminal.ts';

async function main([command, ...args]: string[]) {
  closeInheritedTerminals();
  if (command === undefined) return serve();
  if (command === 'terminal') process.exit(await runTerminal(args));
  throw new Error(`There is no command "${command}".`);
}

// The host that reads it may be gone long before the runtime.
process.stderr.on('error', () => {});

main(process.argv.slice(2)).catch((error) => {
  log(messageOf(error));
  process.exit(1);
});
