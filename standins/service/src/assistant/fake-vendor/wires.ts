// The two wires on which real vendors answer: chat completions, which most of them speak, and OpenAI's
// Responses API.

import { responsesAnswer } from '@orvelle/cli-standin/model-streams.ts';
import { type Completion, signatureOf, type VendorKind } from './strict-rules.ts';

interface Call {
  id: string;
  name: string;
  input: unknown;
}

/** One streamed answer. */
export interface Answer {
  think(text: string): void;
  say(text: string): void;
  call(call: Call): void;
  fail(sentence: string): void;
  finish(inputTokens: number, outputTokens: number): void;
}

interface Wire {
  read(body: string): Completion;
  short(text: string): object;
  begin(send: (event: object | '[DONE]') => void, provider: VendorKind): Answer;
}

const completions: Wire = {
  read: (body) => JSON.parse(body),
  short: (content) => ({ choices: [{ message: { role: 'assistant', content }, finish_reason: 'stop' }] }),
  begin(send, provider) {
    let calls = 0;
    const add = (delta: object) => send({ choices: [{ index: 0, delta }] });
    return {
      think: (text) => add({ reasoning_content: text }),
      say: (text) => {
        for (const content of text.split(/(?<= )/)) add({ content });
      },
      call({ id, name, input }) {
        const index = calls++;
        // A text is sent as it is, and so stands for arguments that are no valid JSON.
        const text = typeof input === 'string' ? input : JSON.stringify(input);
        const signature = signatureOf(id);
        // Both sign only the first call of a step.
        const isSigned = index === 0;
        if (provider === 'openrouter' && isSigned)
          add({
            reasoning_details: [
              { type: 'reasoning.encrypted', data: signature, format: 'google-gemini-v1', index: 0 },
            ],
          });
        const extra = provider === 'google' &&
          isSigned && { extra_content: { google: { thought_signature: signature } } };
        add({
          tool_calls: [
            { index, id, type: 'function', function: { name, arguments: text.slice(0, 1) }, ...extra },
          ],
        });
        add({ tool_calls: [{ index, function: { arguments: text.slice(1) } }] });
      },
      fail: (message) => send({ error: { message } }),
      finish(prompt_tokens, completion_tokens) {
        send({ choices: [{ index: 0, delta: {}, finish_reason: calls > 0 ? 'tool_calls' : 'stop' }] });
        const total_tokens = prompt_tokens + completion_tokens;
        send({ choices: [], usage: { prompt_tokens, completion_tokens, total_tokens } });
        send('[DONE]');
      },
    };
  },
};

interface ResponsesItem {
  type?: string;
  role?: string;
  content?: string | { type: string; text?: string }[];
  call_id?: string;
  name?: string;
  arguments?: string;
  output?: unknown;
}

/** The items of a request, as the messages that chat completions would have for them. */
function messagesOf(input: ResponsesItem[]) {
  const messages: Completion['messages'] = [];
  for (const { type, role, content, call_id = '', name = '', output, ...item } of input) {
    if (type === 'function_call') {
      const call = { id: call_id, function: { name, arguments: item.arguments ?? '' } };
      const step = messages.at(-1);
      if (step?.role === 'assistant') step.tool_calls = [...(step.tool_calls ?? []), call];
      else messages.push({ role: 'assistant', tool_calls: [call] });
    } else if (type === 'function_call_output')
      messages.push({ role: 'tool', tool_call_id: call_id, content: output });
    else if (role)
      messages.push({
        role: role === 'developer' ? 'system' : role,
        content:
          role === 'assistant' && Array.isArray(content)
            ? content.map(({ text }) => text).join('')
            : Array.isArray(content)
              ? content.map((part) => (part.type === 'input_text' ? { ...part, type: 'text' } : part))
              : content,
      });
  }
  return messages;
}

let serial = 0;

const responses: Wire = {
  read(body) {
    const { input, tools, reasoning, ...rest } = JSON.parse(body);
    return {
      ...rest,
      reasoning_effort: reasoning?.effort,
      tools: tools?.map(({ name, parameters }: { name: string; parameters: unknown }) => ({
        function: { name, parameters },
      })),
      messages: messagesOf(input),
    };
  },
  short: (text) => ({
    id: 'resp_short',
    created_at: 1,
    model: 'fake-model',
    output: [
      {
        type: 'message',
        id: 'msg_short',
        role: 'assistant',
        content: [{ type: 'output_text', text, annotations: [] }],
      },
    ],
    usage: { input_tokens: 1, output_tokens: 1 },
  }),
  begin(send) {
    const answer = responsesAnswer(send, String(++serial), 'fake-model');
    return {
      think: (text) => answer.think(text, { encrypted_content: 'sealed' }),
      say: answer.say,
      call: ({ id, name, input }) => answer.call({ name }, input as object, id),
      fail: (message) =>
        send({ type: 'error', sequence_number: 0, error: { type: 'server_error', message } }),
      finish: (input, output) => answer.finish({ input, cached: 0, output }),
    };
  },
};

export const wireOf = (path = '') => (path.endsWith('/responses') ? responses : completions);
