import type { ToolCallView } from '@orvelle/ai/chat-view-message.ts';

/** The place under a tool's row for a picture of its answer. No tool has one yet, so each row stands alone. */
export function ToolWidget(_props: { part: ToolCallView }) {
  return null;
}
