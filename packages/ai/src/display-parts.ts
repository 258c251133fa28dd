// The service stores data parts and never shows them to a model, so all that is only for the eye is one.
import { dataPart, isText, jsonTextOf, memberOf } from './streamed-message.ts';

const DISPLAY_REASONING_TYPE = 'data-reasoning';
const DOCUMENT_CHIP_TYPE = 'data-file-chip';
const TOOL_OUTPUT_TYPE = 'data-tool-output';

const MAX_KEPT_ANSWER_CHARS = 32_000;

/** Reasoning without the provider's signature. Replayed as native reasoning it would break the conversation. */
export interface DisplayReasoningPart {
  type: typeof DISPLAY_REASONING_TYPE;
  data: { text: string };
}

/** A sent document without its bytes. As a file part it would be replayed empty, and rejected. */
export interface DocumentChipPart {
  type: typeof DOCUMENT_CHIP_TYPE;
  data: { name: string; byteSize: number; mediaType: string };
}

/** A structured answer, kept for the widget under a call whose own part holds only a summary. */
export interface ToolOutputPart {
  type: typeof TOOL_OUTPUT_TYPE;
  data: { toolCallId: string; output: unknown };
}

export const displayReasoningPart = (text: string): DisplayReasoningPart => ({
  type: DISPLAY_REASONING_TYPE,
  data: { text },
});

export const documentChipUiPart = (data: DocumentChipPart['data']): DocumentChipPart => ({
  type: DOCUMENT_CHIP_TYPE,
  data: { ...data },
});

/** Null for an answer that is too large to keep, or is no JSON. */
export const toolOutputPart = (toolCallId: string, output: unknown): ToolOutputPart | null =>
  (jsonTextOf(output)?.length ?? Infinity) > MAX_KEPT_ANSWER_CHARS
    ? null
    : { type: TOOL_OUTPUT_TYPE, data: { toolCallId, output } };

export const isDisplayReasoningPart = (part: unknown): part is DisplayReasoningPart =>
  isText(memberOf(dataPart(part, DISPLAY_REASONING_TYPE), 'text'));

export function isDocumentChipPart(part: unknown): part is DocumentChipPart {
  const data = dataPart(part, DOCUMENT_CHIP_TYPE);
  return (
    isText(memberOf(data, 'name')) &&
    typeof memberOf(data, 'byteSize') === 'number' &&
    isText(memberOf(data, 'mediaType'))
  );
}

export function isToolOutputPart(part: unknown): part is ToolOutputPart {
  const data = dataPart(part, TOOL_OUTPUT_TYPE);
  return isText(memberOf(data, 'toolCallId')) && memberOf(data, 'output') !== undefined;
}
