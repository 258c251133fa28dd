import type { LanguageModelV4 } from '@ai-sdk/provider';
import { ASK_USER_TOOL } from '@orvelle/ai/suspended-question.ts';
import { isStepCount, streamText, toUIMessageStream } from 'ai';
import type { ProductTools } from '../../tools/product-tools.ts';
import type { Caller } from '../../tools/tool.ts';
import type { Chunk, Message } from '../message.ts';
import { effortOptions } from '../models/vendor-model.ts';
import { VendorError } from '../models/vendor-wire.ts';
import { chatTools, NEVER_RAN, type RanCall } from './chat-tools.ts';
import { modelMessagesOf } from './history.ts';

export const MAX_STEPS = 20;
/** More than any model says at once. Taking in and drawing so much keeps the page busy for some seconds. */
const MAX_ANSWER_CHARS = 500_000;

const EARLY_ENDS: Record<string, string> = {
  'tool-calls': `The assistant stopped after ${MAX_STEPS} steps. Ask it to go on.`,
  length: 'The answer reached the length that the model allows.',
  'content-filter': 'The provider withheld the answer.',
};

export interface ModelRun {
  model: LanguageModelV4;
  instructions: string;
  history: Message[];
  effort: string | undefined;
  product: ProductTools;
  caller: Caller;
  holdsEveryWrite: boolean;
  signal: AbortSignal;
  sentenceOf(error: unknown): string;
}

interface OpenCall {
  toolName: string;
  /** Undefined while the arguments are still arriving. */
  input?: unknown;
  waits?: boolean;
}

export interface Ending {
  /** The questions and held calls that the user has to answer before the run can go on. */
  waiting: { toolCallId: string; toolName: string; input: unknown }[];
  /** Why the run broke off, if it did. */
  failure?: string;
}

/** Lets the model work until it has answered, needs the user, fails or is stopped. */
export async function runModel(run: ModelRun, emit: (chunk: Chunk) => Promise<void>): Promise<Ending> {
  const failed = new AbortController();
  const signal = AbortSignal.any([run.signal, failed.signal]);
  const open = new Map<string, OpenCall>();
  const untold = new Map<string, RanCall>();
  let failure: string | undefined;
  let finishReason = '';
  let length = 0;

  function fail(sentence: string) {
    failure ??= sentence;
    failed.abort();
  }

  function note(chunk: Chunk) {
    if (!('toolCallId' in chunk)) return;
    const { type, toolCallId } = chunk;
    if (type === 'tool-input-start') open.set(toolCallId, { toolName: chunk.toolName });
    else if (type === 'tool-input-available')
      open.set(toolCallId, {
        toolName: chunk.toolName,
        input: chunk.input,
        waits: chunk.toolName === ASK_USER_TOOL,
      });
    else if (type === 'tool-approval-request')
      open.set(toolCallId, { ...open.get(toolCallId)!, waits: true });
    else if (type !== 'tool-input-delta') for (const calls of [open, untold]) calls.delete(toolCallId);
  }

  try {
    for await (const chunk of await chunksOf(run, signal, (id, call) => untold.set(id, call))) {
      if (chunk.type === 'error') fail(chunk.errorText);
      else if (chunk.type === 'finish') finishReason = chunk.finishReason ?? '';
      else if (chunk.type !== 'abort') {
        if ('delta' in chunk) length += chunk.delta.length;
        if (length > MAX_ANSWER_CHARS) throw new VendorError('sent an answer without an end');
        note(chunk);
        await emit(inOurWords(chunk));
      }
    }
  } catch (error) {
    if (!signal.aborted) fail(run.sentenceOf(error));
  }

  // A write that was made has to show as made, however the turn ended.
  for (const [toolCallId, { toolName, input, output }] of untold) {
    await emit({ type: 'tool-input-available', toolCallId, toolName, input });
    await emit({ type: 'tool-output-available', toolCallId, output });
    open.delete(toolCallId);
  }
  const waiting: Ending['waiting'] = [];
  for (const [toolCallId, { toolName, input, waits }] of open)
    if (waits && !signal.aborted) waiting.push({ toolCallId, toolName, input });
    else await emit({ type: 'tool-output-error', toolCallId, errorText: NEVER_RAN });
  return { waiting, failure: failure ?? (waiting.length > 0 ? undefined : EARLY_ENDS[finishReason]) };
}

async function chunksOf(run: ModelRun, signal: AbortSignal, onDidRun: (id: string, call: RanCall) => void) {
  const { tools, isHeld } = chatTools(run.product, { ...run, signal, onDidRun });
  const { stream } = streamText({
    model: run.model,
    instructions: run.instructions,
    messages: await modelMessagesOf(run.history),
    tools,
    toolApproval: ({ toolCall }) => (isHeld(toolCall.toolName, toolCall.input) ? 'user-approval' : undefined),
    providerOptions: effortOptions(run.effort),
    stopWhen: isStepCount(MAX_STEPS),
    maxRetries: 0,
    abortSignal: signal,
    // By default, the SDK would log the request with all that was said.
    onError() {},
  });
  return toUIMessageStream<typeof tools, Message>({
    stream,
    tools,
    sendStart: false,
    redactToolErrors: false,
    onError: run.sentenceOf,
    // The count of the last step is the size of the context. The total would count the
    // prompt again for each step.
    messageMetadata: ({ part }) =>
      part.type === 'finish-step' && part.usage.inputTokens
        ? { usage: { inputTokens: part.usage.inputTokens, outputTokens: part.usage.outputTokens ?? 0 } }
        : undefined,
  });
}

/**
 * Replaces an error of the SDK by a sentence. No tool throws, so a call fails only if the SDK can't read it.
 * The model still gets the details.
 */
const inOurWords = (chunk: Chunk): Chunk =>
  chunk.type === 'tool-input-error' || chunk.type === 'tool-output-error'
    ? { ...chunk, errorText: 'Invalid input: the call names no tool, or its arguments could not be read.' }
    : chunk;
