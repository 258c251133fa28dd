// This build carries no local agent host. Its operations are there all the same, so that the page hears why.
import type { BridgeCalls } from '../../bridge/calls.ts';
import { AgentsDisabledError } from '../agents/agents-gate.ts';
import { handle, noInput, receive } from './handle.ts';
import { frameSender, parseStreamStart } from './streams.ts';

const AGENTS_DISABLED_STREAM_MESSAGE = new AgentsDisabledError().message;

const GATED_CALLS = [
  'drive:request',
  'local:ensure',
  'local:drive-info',
  'local:retire-allowlist',
  'local:stop',
  'product-tools:ensure',
  'product-tools:set-project',
  'automation-approval:answer',
  'projects:connect-folder',
  'projects:disconnect-folder',
  'projects:connected-folder',
  'projects:folder-files',
  'terminal:open',
  'terminal:write',
  'terminal:resize',
  'terminal:close',
  'terminal:pick-folder',
  'terminal:list',
  'terminal:snapshot',
  'terminal:rename',
] satisfies (keyof BridgeCalls)[];

export function registerAgentHandlers() {
  for (const channel of GATED_CALLS) {
    handle(channel, noInput, () => {
      throw new AgentsDisabledError();
    });
  }
  receive('drive:stream', (message, page) => {
    const start = parseStreamStart(message);
    if (start)
      frameSender(page, 'drive', start.id)({ kind: 'error', message: AGENTS_DISABLED_STREAM_MESSAGE });
  });
}
