import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import {
  type Completion,
  type Refused,
  refusalOf,
  tokensOf,
  type VendorKind,
} from './fake-vendor/strict-rules.ts';
import { type Answer, wireOf } from './fake-vendor/wires.ts';

/** One thing that the model does, in the order given. */
export type Beat =
  | string
  | { reasoning: string }
  | { call: string; input: unknown }
  /** Goes on when the promise has resolved: a test decides how far an answer has come. */
  | { until: Promise<unknown> }
  /** An error event, a broken connection, or silence until the caller hangs up. */
  | { fault: 'error' | 'cut' | 'hang' }
  /** Has to come first in a reply. The answer has this status, and its text quotes the key. */
  | { status: number; headers?: Record<string, string> };

/**
 * What the model does in one step. A function is handed the request, and with it the
 * results of earlier calls.
 */
export type Reply = Beat[] | ((request: Completion) => Beat[]);

const KEY = 'sk-made-up-0123456789';
const MODEL_ID = 'fake-model';

/** The newest tool result in a request, parsed. */
export const lastResultOf = ({ messages }: Completion) =>
  JSON.parse(String(messages.findLast(({ role }) => role === 'tool')?.content));

/**
 * A scripted model on loopback, which refuses what any real model server would refuse. `kind` decides whose
 * wire it speaks, and what it wants back with its calls.
 */
export async function startFakeVendor(kind: VendorKind = 'openai-compatible') {
  const replies: Reply[] = [];
  const steps = new Map<string, string[]>();
  const state = {
    /** Every request with the right key. */
    requests: [] as Completion[],
    /** What was refused of those by the rules of real servers. */
    refusals: [] as Refused[],
    /** The answer to what is not streamed: titles, summaries and the key test. They take no reply. */
    shortAnswer: 'A title by the model',
    /** What GET /models lists. */
    models: [{ id: MODEL_ID }] as object[],
    /** Answers that have begun and are not closed yet. */
    openAnswers: 0,
    contextWindow: undefined as number | undefined,
    /** How many tokens of a question are read, where a server drops the rest and says nothing. */
    readsOnly: Infinity,
    /** Whether the model takes no pictures. GET /models then says so as llama-server does. */
    isBlind: false,
  };

  const sentenceFor = (sentence: string, key: unknown = KEY) => `${sentence} for the key ${key}`;

  async function play(beats: Beat[], request: Completion, response: ServerResponse, path?: string) {
    let answer: Answer | undefined;
    const step: string[] = [];
    const send = (event: object | '[DONE]') =>
      response.write(`data: ${typeof event === 'string' ? event : JSON.stringify(event)}\n\n`);
    for (const beat of beats) {
      if (typeof beat === 'object' && 'status' in beat)
        return refuse(response, [beat.status, sentenceFor('Refused')], beat.headers);
      if (!answer) {
        response.writeHead(200, { 'content-type': 'text/event-stream' }).flushHeaders();
        answer = wireOf(path).begin(send, kind);
      }
      if (typeof beat === 'string') answer.say(beat);
      else if ('reasoning' in beat) answer.think(beat.reasoning);
      else if ('until' in beat) await beat.until;
      else if ('call' in beat) {
        const id = `call${String(steps.size + 1).padStart(5, '0')}`;
        step.push(id);
        steps.set(id, step);
        answer.call({ id, name: beat.call, input: beat.input });
      } else {
        if (beat.fault === 'error') answer.fail(sentenceFor('Overloaded'));
        if (beat.fault === 'error') response.end();
        if (beat.fault === 'cut') response.write('\n', () => response.socket?.end());
        return;
      }
    }
    answer?.finish(Math.min(tokensOf(request), state.readsOnly), Math.ceil(JSON.stringify(beats).length / 4));
    response.end();
  }

  const server = createServer(async (incoming, response) => {
    const body = await text(incoming).catch(() => '');
    const given = incoming.headers['x-api-key'] ?? incoming.headers.authorization?.replace('Bearer ', '');
    if (given !== KEY) return refuse(response, [401, sentenceFor('Refused', given)]);
    if (!body) {
      const blind = { models: [{ model: MODEL_ID, capabilities: ['completion'] }] };
      return respond(response, { data: state.models, ...(state.isBlind && blind) });
    }

    const wire = wireOf(incoming.url);
    const request = wire.read(body);
    state.requests.push(request);
    const { isBlind, contextWindow } = state;
    const refused = refusalOf(request, {
      provider: kind,
      path: incoming.url,
      steps,
      isBlind,
      contextWindow,
    });
    if (refused) {
      state.refusals.push(refused);
      return refuse(response, refused);
    }
    if (!request.stream) return respond(response, wire.short(state.shortAnswer));

    state.openAnswers += 1;
    response.once('close', () => state.openAnswers--);
    const reply = replies.shift() ?? ['Fine.'];
    return play(typeof reply === 'function' ? reply(request) : reply, request, response, incoming.url);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  const isMistral = kind === 'mistral';
  const provider = isMistral ? 'openai-compatible' : kind;
  // Mistral is known by its address.
  const baseUrl = `http://127.0.0.1:${port}/${isMistral ? 'api.mistral.ai/' : ''}v1`;

  return Object.assign(state, {
    /** The body of PUT /ai/keys that connects it. */
    connection: { provider, key: KEY, baseUrl },
    modelKey: `${provider}::${MODEL_ID}`,
    /** Starts the server anew with a window of so many tokens, as llama-server tells it. */
    listWindow(tokens: number) {
      state.contextWindow = tokens;
      state.models = [{ id: MODEL_ID, meta: { n_ctx: tokens } }];
    },
    /** One reply for each step to come. Without one, the model says "Fine." */
    script: (...more: Reply[]) => void replies.push(...more),
    async close() {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  });
}

function respond(response: ServerResponse, body: object, status = 200, headers?: Record<string, string>) {
  response.writeHead(status, { 'content-type': 'application/json', ...headers }).end(JSON.stringify(body));
}

const refuse = (response: ServerResponse, [status, message]: Refused, headers?: Record<string, string>) =>
  respond(response, { error: { message } }, status, headers);
