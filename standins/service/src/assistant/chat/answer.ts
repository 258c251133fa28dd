import { randomUUID } from 'node:crypto';
import { withThoughtsApart } from '@orvelle/ai/lone-thoughts.ts';
import {
  ASK_USER_TOOL,
  type SuspendedQuestionPart,
  suspendedQuestionPart,
} from '@orvelle/ai/suspended-question.ts';
import { toolApprovalPart } from '@orvelle/ai/tool-approval.ts';
import { consumeStream, createUIMessageStream } from 'ai';
import type { Chunk, Message } from '../message.ts';
import { type Card, cardWith } from './cards.ts';
import { type Ending, type ModelRun, runModel } from './run-model.ts';
import type { WaitingCall } from './waiting-calls.ts';

interface Answering {
  /**
   * The message that the answer goes into. For a new turn it is empty. A run that is resumed goes on in the
   * message that holds its card.
   */
  message: Message;
  send(chunk: Chunk): void;
  save(message: Message, waiting: WaitingCall[]): void;
  onStep(): void;
}

/** Applies chunks to a message by the SDK's own rules, so that what is stored is what the page shows. */
async function applied(message: Message, chunks: Chunk[]) {
  let result = message;
  const stream = createUIMessageStream<Message>({
    originalMessages: [message],
    execute({ writer }) {
      for (const chunk of chunks) writer.write(chunk);
    },
    onEnd({ responseMessage }) {
      result = responseMessage;
    },
  });
  await consumeStream({ stream });
  // A turn that was stopped in mid-sentence leaves its last part open, but nothing more will come.
  for (const part of result.parts) if (part.type === 'text' || part.type === 'reasoning') part.state = 'done';
  return withThoughtsApart(result);
}

function waitOn(call: Ending['waiting'][number], runId: string, { product, caller }: ModelRun) {
  const { toolCallId, toolName, input } = call;
  const address = { runId, toolCallId, toolName };
  const preview = toolName === ASK_USER_TOOL ? null : product.review(caller, toolName, input).preview;
  const card: Card = preview
    ? toolApprovalPart({ ...address, preview })
    : suspendedQuestionPart({
        ...address,
        suspendPayload: input as SuspendedQuestionPart['data']['suspendPayload'],
      });
  return {
    card: cardWith(card),
    call: { ...address, input, digest: preview?.digest ?? null, today: caller.today },
  };
}

/** Streams the model's work and stores it after each step. Returns why it broke off, if it did. */
export async function answer(run: ModelRun, { message: begun, send, save, onStep }: Answering) {
  let message = begun;
  const unsaved: Chunk[] = [];
  async function store(waiting: WaitingCall[] = []) {
    message = await applied(message, unsaved.splice(0));
    save(message, waiting);
  }

  const { waiting, failure } = await runModel(run, async (chunk) => {
    send(chunk);
    if (chunk.type !== 'tool-input-delta') unsaved.push(chunk);
    if (chunk.type === 'start-step') onStep();
    if (chunk.type === 'finish-step') await store();
  });

  // Previews are made last, so that they show what the step's other calls have written. No card is sent
  // before it is stored, since its answer may come at once.
  const runId = randomUUID();
  const waits = waiting.map((call) => waitOn(call, runId, run));
  unsaved.push(...waits.map(({ card }) => card));
  if (failure || run.signal.aborted)
    unsaved.push({ type: 'message-metadata', messageMetadata: { isUnfinished: true } });
  await store(waits.map(({ call }) => call));
  for (const { card } of waits) send(card);
  return failure;
}
