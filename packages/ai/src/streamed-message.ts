/** On a chat response that the person's fallback model answered: that model's key. */
export const FALLBACK_MODEL_HEADER = 'x-ai-fallback-model';

/** A part of any type: what is not understood is kept as it is. Guards narrow it. */
export interface StreamedPart {
  type: string;
}

/** A turn as the hosted stream delivers it and the service stores it. */
export interface StreamedMessage {
  id: string;
  /** Any role but "user" reads as the assistant's. */
  role: string;
  parts: readonly StreamedPart[];
  metadata?: unknown;
}

export interface TextPart extends StreamedPart {
  /** Reasoning of this type carries the provider's signature: only the provider writes it. */
  type: 'text' | 'reasoning';
  text: string;
}

export interface FilePart extends StreamedPart {
  type: 'file';
  mediaType: string;
  /** The content as a `data:` URL. */
  url: string;
  filename?: string;
}

export interface ToolCallPart extends StreamedPart {
  type: `tool-${string}` | 'dynamic-tool';
  /** Of a dynamic call; a static one carries its name in `type`. */
  toolName?: string;
  toolCallId: string;
  state:
    | 'input-streaming'
    | 'input-available'
    | 'approval-requested'
    | 'approval-responded'
    | 'output-available'
    | 'output-error'
    | 'output-denied';
  input?: unknown;
  output?: unknown;
  errorText?: string;
  approval?: { id: string; approved?: boolean };
}

export const isToolCallPart = (part: StreamedPart): part is ToolCallPart =>
  part.type === 'dynamic-tool' || part.type.startsWith('tool-');

/** A member of loose data, which may have come from a store, the bridge or an outside agent. */
export const memberOf = (value: unknown, name: string): unknown =>
  typeof value === 'object' && value !== null ? Reflect.get(value, name) : undefined;

export const isText = (value: unknown): value is string => typeof value === 'string';
export const isFilledText = (value: unknown): value is string => isText(value) && value !== '';
export const isOptionalText = (value: unknown) => value === undefined || isText(value);

export const isTextPart = (part: unknown, type: TextPart['type'] = 'text'): part is TextPart =>
  memberOf(part, 'type') === type && isText(memberOf(part, 'text'));

/** Nothing for a value that JSON cannot hold. */
export function jsonTextOf(value: unknown): string | undefined {
  try {
    return JSON.stringify(value);
  } catch {
    return undefined;
  }
}

/** The `data` of a part of this type, or nothing for any other value. */
export function dataPart(part: unknown, type: string): object | undefined {
  const data = memberOf(part, 'type') === type ? memberOf(part, 'data') : undefined;
  return typeof data === 'object' && data !== null ? data : undefined;
}

/** The very same message when no part differs: views are cached by it. */
export const withParts = <Message extends StreamedMessage>(
  message: Message,
  parts: readonly StreamedPart[],
): Message => (parts.some((part, index) => part !== message.parts[index]) ? { ...message, parts } : message);
