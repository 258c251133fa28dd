// What a coding CLI's run reports while it goes on.

const RUN_TOOL_STATUSES = ['started', 'completed', 'failed'] as const;

type RunToolStatus = (typeof RUN_TOOL_STATUSES)[number];

/** How a tool event's detail begins when the call has written nothing, though it succeeded. */
export const PREVIEW_DETAIL_START = '{"preview":true';
export const REPEAT_DETAIL_START = '{"alreadySaved":true';

export interface RunQuestion {
  question: string;
  options?: { label: string; description?: string }[];
  multiSelect?: boolean;
}

export interface TokenUsage {
  inputTokens?: number;
  outputTokens?: number;
  /** How many tokens of the model's context window the conversation takes by now. */
  contextTokens?: number;
  contextWindow?: number;
}

export type SpokenChars = Record<'delta' | 'reasoning', number>;

export type RunEvent =
  | { type: 'delta'; text: string }
  | { type: 'reasoning'; text: string }
  | { type: 'tool'; name: string; status: RunToolStatus; detail?: string }
  /**
   * The CLI asks its model again, since the connection broke or the model was overloaded. `withdrawn` says how
   * many characters at the end of the answer the model will say anew.
   */
  | { type: 'retry'; withdrawn: SpokenChars }
  | { type: 'permission-request'; requestId: string; toolName: string }
  | { type: 'question-request'; requestId: string; questions: RunQuestion[] }
  /** `isSignedOut` is set when the CLI's own account refused it. */
  | { type: 'error'; message: string; isSignedOut?: boolean }
  | { type: 'done'; usage?: TokenUsage };

const isText = (value: unknown) => typeof value === 'string';

/** Checks only what the event can't do without. Everything else in it is taken as it comes. */
export function isRunEvent(value: unknown): value is RunEvent {
  const event: Record<string, unknown> = Object(value);
  switch (event.type) {
    case 'delta':
    case 'reasoning':
      return isText(event.text);
    case 'tool':
      return isText(event.name) && RUN_TOOL_STATUSES.some((status) => status === event.status);
    case 'retry': {
      const { delta, reasoning }: Record<string, unknown> = Object(event.withdrawn);
      return [delta, reasoning].every((count) => Number.isInteger(count));
    }
    case 'permission-request':
      return isText(event.requestId) && isText(event.toolName);
    case 'question-request':
      return (
        isText(event.requestId) &&
        Array.isArray(event.questions) &&
        event.questions.every((entry) => isText(entry?.question))
      );
    case 'error':
      return isText(event.message);
    default:
      return event.type === 'done';
  }
}

/** The event that a frame of the chat stream carries. Null for any other frame. */
export function asRunEvent(frame: unknown): RunEvent | null {
  const { type, event }: Record<string, unknown> = Object(frame);
  return type === 'run.event' && isRunEvent(event) ? event : null;
}
