import type { QuestionOption } from './suspended-question.ts';
import type { ToolApprovalDecision, ToolApprovalPreview } from './tool-approval.ts';

export interface ToolCallView {
  kind: 'tool';
  /** As the lane reported it, any MCP prefix included. */
  name: string;
  /** Kept only until the call settles. */
  toolCallId?: string;
  status: 'running' | 'done' | 'error';
  input?: object;
  output?: Record<string, unknown>;
  /** One line on the error, the result or the arguments. */
  detail?: string;
  /** For the widget under the row. */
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
}

export type ChatViewPart =
  | { kind: 'text'; text: string }
  | { kind: 'reasoning'; text: string }
  | { kind: 'image'; url: string; mediaType: string; alt?: string }
  | { kind: 'pdf'; name: string; byteSize: number; mediaType: string }
  | ToolCallView
  | QuestionView
  | ApprovalView;

/** A turn, whichever lane produced it. It is stored as JSON, so these names are a stored format. */
export interface ChatViewMessage {
  id: string;
  role: 'user' | 'assistant';
  parts: ChatViewPart[];
  /** On a reply that was written down before its turn had settled. */
  interrupted?: true;
  /** On a reply that ended before it was whole: it was stopped, or the connection was lost. */
  unfinished?: true;
  /** On a turn that its service never got. */
  unsent?: true;
}
