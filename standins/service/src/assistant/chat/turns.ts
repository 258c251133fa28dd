import { randomUUID } from 'node:crypto';
import { Refusal } from '../../refusal.ts';
import type { ProductTools } from '../../tools/product-tools.ts';
import type { Caller } from '../../tools/tool.ts';
import type { Chunk, Message } from '../message.ts';
import type { Asker, Thread, Threads } from '../threads/threads.ts';
import { closedUnanswered, fromStored, openCardsOf, toStored, withClosing } from './cards.ts';
import { isAttachment } from './history.ts';
import { carryOut, isCardFor, noLongerWaiting, type Resume } from './resume.ts';
import type { WaitingCall, WaitingCalls } from './waiting-calls.ts';

const CHAT_HISTORY_WINDOW = 20;

/** A request that has been taken into its thread. */
export interface Turn {
  thread: Thread;
  /** The messages from which the model goes on. */
  history: Message[];
  /** The assistant's message that the answer goes into. */
  message: Message;
  /** The chunks that the page has to get before those of the model. */
  opening: Chunk[];
  save(message: Message, waiting: WaitingCall[]): void;
}

/** The new turn is the last of the user's messages. History comes from the thread, never from the request. */
export function newMessageIn(messages: Message[]): Message {
  const said = messages.findLast(({ role }) => role === 'user');
  const files = said?.parts.filter(({ type }) => type === 'file') ?? [];
  if (!files.every(isAttachment))
    throw new Refusal(400, 'VALIDATION', 'Only pictures and PDFs can be attached.');
  const hasText = said?.parts.some((part) => part.type === 'text' && String(part.text ?? '').trim());
  if (!said || (!hasText && files.length === 0))
    throw new Refusal(400, 'VALIDATION', 'There is no message to answer.');
  return said;
}

export type Turns = ReturnType<typeof createTurns>;

/**
 * Nothing here awaits, so no other request comes in between. A request is taken whole, or
 * refused with nothing changed.
 */
export function createTurns(threads: Threads, waitingCalls: WaitingCalls, tools: ProductTools) {
  function recentOf(thread: Thread) {
    const { from, messages } = threads.messagesOf(thread, CHAT_HISTORY_WINDOW);
    return { from, messages: messages.map(fromStored) };
  }

  /** The newest messages. What a summary tells is older than they are, and goes along with each question. */
  function replayed(thread: Thread, messages: Message[]) {
    const recent = messages.slice(-CHAT_HISTORY_WINDOW);
    const summary = threads
      .summaryOf(thread)
      .filter(({ id }) => recent.every((message) => message.id !== id));
    return [...summary, ...recent];
  }

  const saving = (asker: Asker, thread: Thread, position: number): Turn['save'] =>
    function save(message, waiting) {
      if (!threads.current(thread) || message.parts.every(({ type }) => type === 'step-start')) return;
      threads.putMessages(thread, position, [toStored(message)]);
      for (const call of waiting) waitingCalls.add(asker, call);
    };

  function begin(asker: Asker, thread: Thread, said: Message): Turn {
    const { from, messages } = recentOf(thread);
    // If a message were answered a second time, it could write to the books a second time.
    if (messages.some(({ id }) => id === said.id))
      throw new Refusal(409, 'ALREADY_SENT', 'This message has been sent already.');

    const earlier = messages.map((message, index) => {
      const cards = openCardsOf(message);
      if (cards.length === 0) return message;
      for (const { data } of cards) waitingCalls.remove(asker, data.runId, data.toolCallId);
      const closed = cards.map(closedUnanswered).reduce(withClosing, message);
      saving(asker, thread, from + index)(closed, []);
      return closed;
    });
    const position = from + messages.length;
    threads.putMessages(thread, position, [said]);
    return {
      thread,
      history: replayed(thread, [...earlier, said]),
      message: { id: randomUUID(), role: 'assistant', parts: [] },
      opening: [],
      save: saving(asker, thread, position + 1),
    };
  }

  /** Finds the waiting call that `resume` answers. The function that it returns carries the answer out. */
  function findWaiting(asker: Asker, thread: Thread | undefined, resume: Resume) {
    if (!thread) throw noLongerWaiting();
    const { from, messages } = recentOf(thread);
    const cardIn = (message: Message) => openCardsOf(message).find((card) => isCardFor(resume, card));
    const index = messages.findLastIndex(cardIn);
    const holder = messages[index];
    const card = holder && cardIn(holder);
    const call = card && waitingCalls.find(asker, resume.runId, card.data.toolCallId);
    if (!call) throw noLongerWaiting();

    return (caller: Caller): Turn => {
      const closing = carryOut(resume, card, call, tools, caller);
      waitingCalls.remove(asker, call.runId, call.toolCallId);
      const message = withClosing(holder, closing);
      const save = saving(asker, thread, from + index);
      save(message, []);
      const history = replayed(thread, [...messages.slice(0, index), message]);
      return { thread, history, message, opening: [closing.card, closing.result], save };
    };
  }

  return { begin, findWaiting };
}
