import type { ChatViewPart } from '@orvelle/ai/chat-view-message.ts';
import { SETTLED_TOOL_STATUS } from '@orvelle/ai/run-transcript.ts';

/**
 * What a CLI has to be told after Stop. Its process was ended, so it has lost what it was just saying. Of a tool
 * that was still running, some CLIs even tell their model that it was not executed, and the model would then
 * record the same deposit again.
 */
export function noteOfStoppedTurn(parts: ChatViewPart[]): string | undefined {
  const lines = parts.flatMap((part) => {
    if (part.kind === 'text') return `You said: ${JSON.stringify(part.text)}`;
    if (part.kind !== 'tool') return [];
    return `You called ${part.name}, which ${outcomeOf(part)}`;
  });
  if (lines.length === 0) return undefined;
  return `[The user stopped your last answer. Until then:\n${lines.join('\n')}]\n\n`;
}

function outcomeOf({ status, detail = '' }: ChatViewPart & { kind: 'tool' }) {
  if (status === 'error') return 'failed.';
  if (!detail.includes(SETTLED_TOOL_STATUS)) return 'succeeded.';
  return 'was still running. It may have been carried out, so look that up before you call it again.';
}
