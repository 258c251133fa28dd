// The local agent runtime. The host starts it in two ways: to serve the local API, and to
// learn how to start the CLI of a terminal.
import { messageOf } from '@orvelle/agent-core/message-of.ts';
import type { TerminalAnswer } from '@orvelle/agent-core/runtime-launch.ts';
import { closeInheritedTerminals } from './inherited-terminals.ts';
import { log } from './log.ts';
import { serve } from './serve.ts';
import { composeTerminal } from './terminal.ts';

async function main([command, ...args]: string[]) {
  closeInheritedTerminals();
  if (command === undefined) return serve();
  if (command === 'terminal') return answer(() => composeTerminal(args));
  throw new Error(`There is no command "${command}".`);
}

async function answer(compose: () => Promise<TerminalAnswer>) {
  // With this listener the process stays until the host has taken the answer.
  process.once('disconnect', () => {});
  try {
    process.send?.(await compose());
  } catch (error) {
    process.send?.({ error: messageOf(error) });
  }
}

// The host reads this output, and it may end long before the runtime does.
process.stderr.on('error', () => {});

main(process.argv.slice(2)).catch((error) => {
  log(messageOf(error));
  process.exit(1);
});
