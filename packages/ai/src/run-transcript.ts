// What makes a coding CLI's run read like a hosted turn. With nothing to change, the same list comes back.
import type { TokenUsage } from '@orvelle/runner-protocol/run-events.ts';
import type { ChatViewMessage, ChatViewPart, ToolCallView } from './chat-view-message.ts';

export interface RunState {
  /** In the order of their arrival. */
  parts: ChatViewPart[];
  error?: string;
  usage?: TokenUsage;
}

/** Closes a tool's line when its run ended before the outcome was reported. */
export const SETTLED_TOOL_STATUS = 'interrupted';
/** The row that discloses a permission which the CLI gave itself. */
export const PERMISSION_DISCLOSURE_TOOL = 'permission_auto_approved';
const QUESTION_ADDRESS_SEPARATOR = '#';

export function runToolStatus(wireStatus: string): ToolCallView['status'] {
  if (wireStatus === 'completed') return 'done';
  return wireStatus === 'failed' ? 'error' : 'running';
}

export const emptyRun = (): RunState => ({ parts: [] });

export function appendChatText(
  parts: ChatViewPart[],
  kind: 'text' | 'reasoning',
  text: string,
): ChatViewPart[] {
  if (text === '') return parts;
  const last = parts.at(-1);
  return last?.kind === kind ? parts.with(-1, { kind, text: last.text + text }) : [...parts, { kind, text }];
}

const isOpenTool = (part: ChatViewPart): part is ToolCallView =>
  part.kind === 'tool' && part.status === 'running';

/** "Done" because nothing reported a failure, with a detail that says that nothing reported success either. */
export function settleOpenTools(parts: ChatViewPart[]): ChatViewPart[] {
  if (!parts.some(isOpenTool)) return parts;
  return parts.map((part) => {
    if (!isOpenTool(part)) return part;
    const detail = part.detail ? `${part.detail} (${SETTLED_TOOL_STATUS})` : SETTLED_TOOL_STATUS;
    return { ...part, status: 'done', detail };
  });
}

/** One request may ask several questions, and a card answers with nothing but this. */
export const questionPartAddress = (requestId: string, index: number) =>
  `${requestId}${QUESTION_ADDRESS_SEPARATOR}${index}`;

export function parseQuestionPartAddress(toolCallId = ''): { requestId: string; index: number } | null {
  const at = toolCallId.lastIndexOf(QUESTION_ADDRESS_SEPARATOR);
  const index = toolCallId.slice(at + 1);
  return at > 0 && /^\d+$/.test(index) ? { requestId: toolCallId.slice(0, at), index: Number(index) } : null;
}

/** Null while there is nothing to show, so that no empty bubble is drawn. */
export const runToMessage = ({ parts }: RunState, id: string): ChatViewMessage | null =>
  parts.length > 0 ? { id, role: 'assistant', parts } : null;
