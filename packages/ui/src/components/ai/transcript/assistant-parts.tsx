import type { ChatViewPart, ToolCallView } from '@orvelle/ai/chat-view-message.ts';
import type { ChatBackend } from '@orvelle/app-core/chat/lanes/chat-backend.ts';
import { Fragment, type ReactNode } from 'react';
import { ApprovalCard } from '../cards/approval-card.tsx';
import { QuestionCard } from '../cards/question-card.tsx';
import { MessageResponse } from '../markdown/message-response.tsx';
import { ToolCallRow } from '../tools/tool-call-row.tsx';
import { ToolWidget } from '../tools/tool-widget.tsx';
import { Reasoning } from './reasoning.tsx';
import { Spoken } from './spoken.tsx';

/** The callbacks of the question and approval cards. A card without its callback takes no answer. */
export interface CardActions {
  onAnswerQuestion?: ChatBackend['answerQuestion'];
  onSkipQuestion?: ChatBackend['skipQuestion'];
  onAnswerApproval?: ChatBackend['answerApproval'];
}

interface AssistantPartsProps {
  messageId: string;
  parts: readonly ChatViewPart[];
  isLive: boolean;
  busy: boolean;
  /** True for a reply that is or was just being written. What an older one previews may be saved already. */
  isOfSeenRun: boolean;
  actions: CardActions;
}

/** The tool calls from `start` up to the next part of another kind. */
function burstAt(parts: readonly ChatViewPart[], start: number) {
  const calls: ToolCallView[] = [];
  for (let part = parts[start]; part?.kind === 'tool'; part = parts[start + calls.length]) calls.push(part);
  return calls;
}

/**
 * Most parts have their place as React key, so that what the reader has opened stays open while the turn
 * streams. A card has its call as key, or a decision would pass to the next card in its place.
 */
export function AssistantParts({
  messageId,
  parts,
  isLive,
  busy,
  isOfSeenRun,
  actions,
}: AssistantPartsProps) {
  function draw(part: ChatViewPart, place: number): ReactNode {
    const isStreaming = isLive && busy && place === parts.length - 1;
    switch (part.kind) {
      case 'approval': {
        const key = `approval:${part.runId}:${part.toolCallId}`;
        return (
          <Spoken key={key} id={key} isNew={isOfSeenRun} isWhole={!busy}>
            <ApprovalCard part={part} waiting={busy} onAnswer={actions.onAnswerApproval} />
          </Spoken>
        );
      }
      case 'question': {
        const key = `question:${part.runId}:${part.toolCallId ?? place}`;
        return (
          <Spoken key={key} id={key} isNew={isOfSeenRun} isWhole>
            <QuestionCard part={part} onAnswer={actions.onAnswerQuestion} onSkip={actions.onSkipQuestion} />
          </Spoken>
        );
      }
      case 'reasoning':
        return <Reasoning key={place} text={part.text} isStreaming={isStreaming} defaultOpen={false} />;
      case 'tool':
        return (
          parts[place - 1]?.kind !== 'tool' && (
            <ToolCalls key={place} calls={burstAt(parts, place)} parts={parts} isOfSeenRun={isOfSeenRun} />
          )
        );
      case 'text':
        return (
          part.text.trim() !== '' && (
            <Spoken key={place} id={`${messageId}:${place}`} isNew={isOfSeenRun} isWhole={!isStreaming}>
              <MessageResponse isStreaming={isStreaming} className="text-prose">
                {part.text}
              </MessageResponse>
            </Spoken>
          )
        );
      default:
        return null;
    }
  }
  return parts.map(draw);
}

interface ToolCallsProps {
  calls: readonly ToolCallView[];
  parts: readonly ChatViewPart[];
  isOfSeenRun: boolean;
}

function ToolCalls({ calls, parts, isOfSeenRun }: ToolCallsProps) {
  const isHeld = ({ status, toolCallId }: ToolCallView) =>
    status === 'running' &&
    parts.some((part) => part.kind === 'approval' && part.toolCallId === toolCallId && !part.decision);
  return (
    <div data-slot="tool-calls" className="border-t">
      {calls.map((call, place) => (
        <Fragment key={place}>
          <ToolCallRow part={call} isHeld={isHeld(call)} />
          <ToolWidget part={call} isOfSeenRun={isOfSeenRun} />
        </Fragment>
      ))}
    </div>
  );
}
