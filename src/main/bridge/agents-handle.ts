import type { WebContents } from 'electron';
import { requireAgentsEnabled } from '../agents/agents-gate.ts';
import { AGENT_INPUTS } from './agent-inputs.ts';
import { type Answer, handle } from './handle.ts';

type AgentCall = keyof typeof AGENT_INPUTS;
type InputOf<Channel extends AgentCall> = ReturnType<(typeof AGENT_INPUTS)[Channel]>;

/** Registers a call that touches local agents. The gate comes first, before anything of the input is read. */
export function handleAgentCall<Channel extends AgentCall>(
  channel: Channel,
  run: (input: InputOf<Channel>, page: WebContents) => Answer<Channel> | Promise<Answer<Channel>>,
) {
  handle(
    channel,
    (args, label) => {
      requireAgentsEnabled();
      return AGENT_INPUTS[channel](args, label) as InputOf<Channel>;
    },
    run,
  );
}
