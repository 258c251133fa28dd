// Makes a coding CLI's run read like an answer of the service. Functions that find nothing to change
// return the list they were given.
import type { TokenUsage } from '@orvelle/runner-protocol/run-events.ts';
import type { ChatViewMessage, ChatViewPart, ToolCallView } from './chat-view-message.ts';

export interface RunState {
  /** In the order of their arrival. */
  parts: ChatViewPart[];
  /** The model is being asked again, and has not answered yet. */
  isRetrying?: boolean;
  error?: string;
  usage?: TokenUsage;
}

/** The detail of a tool's row when the run ended before the tool's outcome was reported. */
export const SETTLED_TOOL_STATUS = 'interrupted';
/** The tool name of the row that tells of a permission which the CLI gave itself. */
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

/** Takes back the last `count` characters of a kind, as far as no tool has been called since. */
export function withdrawChatText(
  parts: ChatViewPart[],
  kind: 'text' | 'reasoning',
  count: number,
): ChatViewPart[] {
  const at = parts.findLastIndex((part) => part.kind === kind || part.kind === 'tool');
  const last = parts[at];
  if (count <= 0 || last?.kind !== kind) return parts;
  const { length } = last.text;
  return count < length
    ? parts.with(at, { kind, text: last.text.slice(0, length - count) })
    : withdrawChatText(parts.toSpliced(at, 1), kind, count - length);
}

const isOpenTool = (part: ChatViewPart): part is ToolCallView =>
  part.kind === 'tool' && part.status === 'running';

/**
 * Closes the rows of tools that are still running. They end as "done", since no failure was reported, with a
 * detail that says that no success was reported either.
 */
export function settleOpenTools(parts: ChatViewPart[]): ChatViewPart[] {
  if (!parts.some(isOpenTool)) return parts;
  return parts.map((part) => {
    if (!isOpenTool(part)) return part;
    const detail = part.detail ? `${part.detail} (${SETTLED_TOOL_STATUS})` : SETTLED_TOOL_STATUS;
    return { ...part, status: 'done', detail };
  });
}

/**
 * The address of one question. A request may ask several, and a card sends back only this with its answer.
 */
export const questionPartAddress = (requestId: string, index: number) =>
  `${requestId}${QUESTION_ADDRESS_SEPARATOR}${index}`;

export function parseQuestionPartAddress(toolCallId = ''): { requestId: string; index: number } | null {
  const at = toolCallId.lastIndexOf(QUESTION_ADDRESS_SEPARATOR);
  const index = toolCallId.slice(at + 1);
  return at > 0 && /^\d+$/.test(index) ? { requestId: toolCallId.slice(0, at), index: Number(index) } : null;
}

/** The run as a message; null while there is nothing to show, so that no empty bubble appears. */
export const runToMessage = ({ parts, isRetrying }: RunState, id: string): ChatViewMessage | null =>
  parts.length > 0 || isRetrying
    ? { id, role: 'assistant', parts, ...(isRetrying && { retrying: true }) }
    : null;
