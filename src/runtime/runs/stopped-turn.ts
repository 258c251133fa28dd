import type { ChatViewPart } from '@orvelle/ai/chat-view-message.ts';
import { SETTLED_TOOL_STATUS, settleOpenTools } from '@orvelle/ai/run-transcript.ts';
import { CUT_OFF_CAUTION, clip } from '@orvelle/runner-protocol/continuation.ts';

const PROMPT_MAX = 2_000;

/**
 * What a CLI has to be told when its process was ended in the middle of an answer, since it has lost what it
 * was just saying, and perhaps the question too. Of a tool that was still running, some CLIs even tell their
 * model that it was not executed. OpenCode tells us of a call only some time after it has made it, so there
 * may be calls that are not among `parts`.
 */
export function noteOfStoppedTurn(prompt: string, parts: ChatViewPart[]): string {
  const lines = settleOpenTools(parts).flatMap((part) => {
    if (part.kind === 'text') return `You said: ${JSON.stringify(part.text)}`;
    return part.kind === 'tool' ? `You called ${part.name}, which ${outcomeOf(part)}` : [];
  });
  const asked = `[Your answer to this message was stopped: ${JSON.stringify(clip(prompt, PROMPT_MAX))}`;
  return `${[asked, ...lines, CUT_OFF_CAUTION].join('\n')}]\n\n`;
}

function outcomeOf({ status, detail = '' }: ChatViewPart & { kind: 'tool' }) {
  if (status === 'error') return 'failed.';
  return detail.includes(SETTLED_TOOL_STATUS) ? 'was still running.' : 'succeeded.';
}
