import type {
  ApprovalView,
  ChatViewMessage,
  ChatViewPart,
  QuestionView,
  ToolCallView,
} from '@orvelle/ai/chat-view-message.ts';
import { displayReasoningPart, documentChipUiPart, toolOutputPart } from '@orvelle/ai/display-parts.ts';
import type { StreamedMessage, StreamedPart, TextPart, ToolCallPart } from '@orvelle/ai/streamed-message.ts';
import { skippedQuestionResult, suspendedQuestionPart } from '@orvelle/ai/suspended-question.ts';
import { toolApprovalPart } from '@orvelle/ai/tool-approval.ts';
import { isQuestionTool } from '@orvelle/ai/tool-name.ts';
import { filePart } from '../attachments/file-parts.ts';

/** Reverses `toChatViewMessage`. All that is shown is kept, so that a reopened chat looks as it did. */
export const chatViewToUiMessage = (message: ChatViewMessage): StreamedMessage => ({
  id: message.id,
  role: message.role === 'user' ? 'user' : 'assistant',
  parts: message.parts.flatMap((part, index) => toUiParts(part, `${message.id}-tool-${index}`) ?? []),
  ...((message.unfinished || message.interrupted) && { metadata: { isUnfinished: true } }),
});

/** Undefined for a kind of part that this version does not know. */
function toUiParts(part: ChatViewPart, spareCallId: string): StreamedPart | StreamedPart[] | undefined {
  switch (part.kind) {
    case 'text':
      return textPart(part.text);
    case 'reasoning':
      return displayReasoningPart(part.text);
    case 'image':
      return filePart(part.mediaType, part.url, part.alt);
    case 'pdf':
      return documentChipUiPart({ name: part.name, byteSize: part.byteSize, mediaType: part.mediaType });
    case 'tool':
      return toolParts(part, part.toolCallId ?? spareCallId);
    case 'approval':
      return approvalPart(part);
    case 'question':
      return questionPart(part);
  }
}

const textPart = (text: string): TextPart => ({ type: 'text', text });

function toolViewToUiPart(part: ToolCallView, toolCallId: string): ToolCallPart {
  const { name, input, detail } = part;
  const call = { type: 'dynamic-tool', toolName: name, toolCallId } as const;
  if (part.status === 'done') {
    const output =
      part.skipped && isQuestionTool(name) ? skippedQuestionResult() : (part.output ?? detail ?? '');
    return { ...call, state: 'output-available', input: input ?? {}, output };
  }
  if (part.status === 'error')
    return { ...call, state: 'output-error', input: input ?? {}, errorText: detail ?? '' };
  const knownInput = input ?? detail;
  return knownInput
    ? { ...call, state: 'input-available', input: knownInput }
    : { ...call, state: 'input-streaming' };
}

function toolParts(part: ToolCallView, id: string): StreamedPart[] {
  const call = toolViewToUiPart(part, id);
  // If the tool's whole answer is too large to keep, null takes its place. The shortened output would
  // otherwise pass for it.
  const answer =
    part.answer === undefined ? null : (toolOutputPart(id, part.answer) ?? toolOutputPart(id, null));
  return answer ? [call, answer] : [call];
}

const approvalPart = ({ runId, toolCallId, toolName, preview, decision }: ApprovalView) =>
  toolApprovalPart({
    runId,
    toolCallId,
    ...(toolName && { toolName }),
    ...(preview && { preview }),
    ...(decision && { decision }),
  });

const questionPart = ({ runId, toolCallId, question, options, multiple, answered, skipped }: QuestionView) =>
  suspendedQuestionPart({
    runId,
    ...(toolCallId && { toolCallId }),
    ...(answered && { resumed: true }),
    ...(skipped && { skipped }),
    suspendPayload: {
      question,
      ...(options && { options }),
      ...(multiple && { selectionMode: 'multi_select' }),
    },
  });
