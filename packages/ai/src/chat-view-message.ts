import type { QuestionOption } from './suspended-question.ts';
import type { ToolApprovalDecision, ToolApprovalPreview } from './tool-approval.ts';

export interface ToolCallView {
  kind: 'tool';
  /** The name as the service or the coding CLI reported it, with any MCP prefix. */
  name: string;
  /** Kept only until the call settles. */
  toolCallId?: string;
  status: 'running' | 'done' | 'error';
  input?: object;
  output?: Record<string, unknown>;
  /** One line about the error, the result or the arguments. */
  detail?: string;
  /** The tool's answer, for the widget below the row. */
  answer?: object | number | boolean;
  skipped?: true;
}

export interface QuestionView {
  kind: 'question';
  runId: string;
  question: string;
  toolCallId?: string;
  options?: QuestionOption[];
  multiple?: true;
  answered?: true;
  skipped?: true;
}

export interface ApprovalView {
  kind: 'approval';
  runId: string;
  toolCallId: string;
  toolName?: string;
  preview?: ToolApprovalPreview;
  /** Present only while the call waits for the answer. */
  approvalId?: string;
  decision?: ToolApprovalDecision;
  /** On one that waits: an Approve got no answer, so the call may have run. */
  isInDoubt?: true;
}

export type ChatViewPart =
  | { kind: 'text'; text: string }
  | { kind: 'reasoning'; text: string }
  | { kind: 'image'; url: string; mediaType: string; alt?: string }
  | { kind: 'pdf'; name: string; byteSize: number; mediaType: string }
  | ToolCallView
  | QuestionView
  | ApprovalView;

export type ImagePart = Extract<ChatViewPart, { kind: 'image' }>;

/**
 * A message, whoever answered it: the service or a coding CLI. It is stored as JSON, so renaming a field here
 * would lose it in stored conversations.
 */
export interface ChatViewMessage {
  id: string;
  role: 'user' | 'assistant';
  parts: ChatViewPart[];
  /** Set on a reply that was stored while it was still being written. */
  interrupted?: true;
  /** On a reply that ended before it was whole: it was stopped, or the connection was lost. */
  unfinished?: true;
  /** On the reply of a running turn, while its model is asked again. */
  retrying?: true;
}
