import { dataPart, memberOf } from './streamed-message.ts';

export const SUSPENDED_QUESTION_TYPE = 'data-tool-call-suspended';

export interface QuestionOption {
  label: string;
  description?: string;
}

/** The question on which a run stands still. */
export interface SuspendedQuestionPart {
  type: typeof SUSPENDED_QUESTION_TYPE;
  data: {
    runId: string;
    toolCallId?: string;
    toolName?: string;
    /** A `selectionMode` of "multi_select" lets several options be picked. */
    suspendPayload: { question: string; options?: QuestionOption[]; selectionMode?: string };
    /** It was answered. */
    resumed?: boolean;
    /** The reader declined it. */
    skipped?: boolean;
  };
}

export const suspendedQuestionPart = (data: SuspendedQuestionPart['data']): SuspendedQuestionPart => ({
  type: SUSPENDED_QUESTION_TYPE,
  data: { ...data },
});

const isFilledText = (value: unknown) => typeof value === 'string' && value !== '';

/** A suspension for approval travels in the same envelope, but has no question. */
export function isSuspendedQuestionPart(part: unknown): part is SuspendedQuestionPart {
  const data = dataPart(part, SUSPENDED_QUESTION_TYPE);
  return (
    isFilledText(memberOf(data, 'runId')) &&
    isFilledText(memberOf(memberOf(data, 'suspendPayload'), 'question'))
  );
}
