// This build carries no local agent host. Its operations are there all the same, so that the page hears why.
import type { BridgeCalls } from '../../bridge/calls.ts';
import { AgentsDisabledError, requireAgentsEnabled } from '../agents/agents-gate.ts';
import { AGENT_INPUTS } from './agent-inputs.ts';
import { handle, receive } from './handle.ts';
import { frameSender, parseStreamStart } from './streams.ts';

const AGENTS_DISABLED_STREAM_MESSAGE = new AgentsDisabledError().message;

export function registerAgentHandlers() {
  for (const [channel, check] of Object.entries(AGENT_INPUTS)) {
    handle(
      channel as keyof BridgeCalls,
      (args, label) => {
        requireAgentsEnabled();
        return check(args, label);
      },
      () => Promise.reject(new AgentsDisabledError()),
    );
  }
  receive('drive:stream', (message, page) => {
    const start = parseStreamStart(message);
    if (start)
      frameSender(page, 'drive', start.id)({ kind: 'error', message: AGENTS_DISABLED_STREAM_MESSAGE });
  });
}
