// The only module that imports the library for chat streams. It is loaded with the first turn.
import './zod-without-eval.ts';
import { withThoughtsApart } from '@orvelle/ai/lone-thoughts.ts';
import {
  isToolCallPart,
  memberOf,
  type StreamedMessage,
  type StreamedPart,
  type ToolCallPart,
} from '@orvelle/ai/streamed-message.ts';
import { SentenceError } from '@orvelle/utils/helpers/error-message.ts';
import { isObjectLike } from '@orvelle/utils/helpers/records.ts';
import { safeJson } from '@orvelle/utils/helpers/safe-json.ts';
import {
  APICallError,
  DefaultChatTransport,
  readUIMessageStream,
  type UIMessage,
  type UIMessageChunk,
} from 'ai';
import type { Fetch } from '../../api/create-api-client.ts';
import { STREAM_THROTTLE_MS } from './lane-changes.ts';

export const CUT_OFF_MESSAGE = 'The answer was cut off.';

interface AnswerRequest {
  api: string;
  fetch: Fetch;
  body: object;
  signal: AbortSignal;
  /** The message that the answer continues, if any. It is read once the service has accepted the request. */
  continued(): StreamedMessage | undefined;
}

/** The library's errors hold what the service said: the body of a refusal, or why a stream broke off. */
function inWords(error: unknown) {
  if (APICallError.isInstance(error)) {
    // The service always refuses with a JSON object. A gateway's error page is no answer of the service.
    return isObjectLike(safeJson(error.message))
      ? new SentenceError(error.message)
      : new TypeError('The service did not answer.');
  }
  return error instanceof Error && error.name === 'Error' ? new SentenceError(error.message) : error;
}

/**
 * Sets thoughts in the text apart only when the message's parts are read. That goes through all of the text,
 * and would freeze the page if it were done for every word of a long answer. Most of these messages are
 * replaced by the next one before they are drawn.
 */
function withThoughtsApartOnceRead(
  message: StreamedMessage,
  keepFinished: ReturnType<typeof createFinishedCalls>,
): StreamedMessage {
  let parts: StreamedMessage['parts'] | undefined;
  return {
    ...message,
    get parts() {
      parts ??= withThoughtsApart({ ...message, parts: message.parts.map(keepFinished) }).parts;
      return parts;
    },
  };
}

/**
 * Returns a function that gives each finished call as the object that it first was. The library copies it with each
 * message, and what shows its result would be converted and drawn anew for every word.
 */
function createFinishedCalls() {
  const finished = new Map<number, ToolCallPart>();
  return (part: StreamedPart, place: number): StreamedPart => {
    if (!isToolCallPart(part) || part.state !== 'output-available' || memberOf(part, 'preliminary'))
      return part;
    const known = finished.get(place);
    if (known?.toolCallId === part.toolCallId) return known;
    finished.set(place, part);
    return part;
  };
}

const END_MARK = '[DONE]';

/** Notes whether the service has ended its stream by itself. A broken connection may look like an end, too. */
class AnswerTransport extends DefaultChatTransport<UIMessage> {
  hasEnded = false;

  protected override processResponseStream(stream: ReadableStream<Uint8Array<ArrayBuffer>>) {
    const decoder = new TextDecoder();
    let tail = '';
    const watch = new TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>>({
      transform: (bytes, controller) => {
        tail = (tail + decoder.decode(bytes, { stream: true })).trimEnd().slice(-END_MARK.length);
        this.hasEnded = tail === END_MARK;
        controller.enqueue(bytes);
      },
    });
    return super.processResponseStream(stream.pipeThrough(watch));
  }
}

/** Adds a piece of the answer. Words join those before them, unless something has come in between. */
function add(pieces: UIMessageChunk[], piece: UIMessageChunk) {
  const last = pieces.at(-1);
  if (last && 'delta' in last && 'delta' in piece && last.type === piece.type && last.id === piece.id)
    pieces.splice(-1, 1, { ...last, ...piece, delta: last.delta + piece.delta });
  else pieces.push(piece);
}

/**
 * Hands the answer on every few moments. For each piece, the library copies the whole message with all that its tools
 * have read, and for single words that would freeze the page. A fault is reported apart, because a stream that fails
 * drops what nobody has read of it yet.
 */
function inFewerPieces(stream: ReadableStream<UIMessageChunk>, onFault: (error: unknown) => void) {
  const arrived: UIMessageChunk[] = [];
  let isOver = false;
  void stream
    .pipeTo(new WritableStream({ write: (piece) => add(arrived, piece) }))
    .catch(onFault)
    .finally(() => {
      isOver = true;
    });
  return new ReadableStream<UIMessageChunk>({
    async pull(controller) {
      do await new Promise((resolve) => setTimeout(resolve, STREAM_THROTTLE_MS));
      while (arrived.length === 0 && !isOver);
      for (const piece of arrived.splice(0)) controller.enqueue(piece);
      if (isOver) controller.close();
    },
  });
}

/** Yields the answer's message as it grows, and throws when it is refused, fails or just stops. */
export async function* streamAnswer({ api, fetch, body, signal, continued }: AnswerRequest) {
  const transport = new AnswerTransport({ api, fetch, prepareSendMessagesRequest: () => ({ body }) });
  const chunks = await transport
    .sendMessages({
      trigger: 'submit-message',
      chatId: '',
      messageId: undefined,
      messages: [],
      abortSignal: signal,
    })
    .catch((error) => {
      throw inWords(error);
    });

  const begun = continued();
  let ending: 'finish' | 'abort' | undefined;
  let failure: unknown;
  function onError(error: unknown) {
    failure ??= error;
  }
  const watch = new TransformStream<UIMessageChunk, UIMessageChunk>({
    transform(piece, controller) {
      if (piece.type === 'finish' || piece.type === 'abort') ending = piece.type;
      // An answer that goes on after a card keeps its id, whatever the service calls the rest of it.
      controller.enqueue(begun && piece.type === 'start' ? { ...piece, messageId: undefined } : piece);
    },
  });
  // The service need not name a new answer, and two answers without an id would take each other's place.
  const message = begun ?? { id: crypto.randomUUID(), role: 'assistant', parts: [] };
  const messages: AsyncIterable<StreamedMessage> = readUIMessageStream({
    // The library writes into the message that it is given, so it gets a copy.
    message: structuredClone(message) as UIMessage,
    stream: inFewerPieces(chunks.pipeThrough(watch), onError),
    onError,
  });
  const keepFinished = createFinishedCalls();
  for await (const grown of messages) yield withThoughtsApartOnceRead(grown, keepFinished);
  if (failure) throw inWords(failure);
  // `fetch` throws the same kind of error when a connection breaks.
  if (ending === 'abort' || !(ending || transport.hasEnded)) throw new TypeError(CUT_OFF_MESSAGE);
}
