import { dataPart, isFilledText, memberOf } from './streamed-message.ts';

export const SUSPENDED_QUESTION_TYPE = 'data-tool-call-suspended';

/** The one hosted tool on which a run stands still instead of running it. */
export const ASK_USER_TOOL = 'ask_user';
/** A coding CLI's own question tool, by its normalised name. */
export const CLI_ASK_USER_TOOL = 'askuserquestion';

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

/** A suspension for approval travels in the same envelope, but has no question. */
export function isSuspendedQuestionPart(part: unknown): part is SuspendedQuestionPart {
  const data = dataPart(part, SUSPENDED_QUESTION_TYPE);
  return (
    isFilledText(memberOf(data, 'runId')) &&
    isFilledText(memberOf(memberOf(data, 'suspendPayload'), 'question'))
  );
}

/** What a question's call answers when the reader declines it. */
export const skippedQuestionResult = () => ({
  content: 'The user chose not to answer this question.',
  isError: false,
  skipped: true,
});

/** Any tool may answer with `skipped`: ask first whether the call was a question. */
export const isSkippedQuestionResult = (output: unknown): boolean =>
  memberOf(output, 'skipped') === true && Object.hasOwn(Object(output), 'skipped');
