// One reply of a model, as the events of Anthropic's Messages API and of OpenAI's Responses API.
import { words } from './script.ts';

export interface ToolName {
  name: string;
  namespace?: string;
}

export type Reply = { text: string; reasoning?: string } | { call: ToolName; input: object | string };
export type Send = (event: { type?: string; [field: string]: unknown }) => void;

/** The counts of tokens that every reply reports. */
export const USAGE = { input: 100, cached: 40, output: 7 };

export function writeMessages(send: Send, reply: Reply, id: string, model: string, tokens = USAGE) {
  let index = 0;
  const block = (content_block: object, deltas: object[]) => {
    send({ type: 'content_block_start', index, content_block });
    for (const delta of deltas) send({ type: 'content_block_delta', index, delta });
    send({ type: 'content_block_stop', index: index++ });
  };
  const usage = {
    input_tokens: tokens.input - tokens.cached,
    cache_read_input_tokens: tokens.cached,
    output_tokens: 1,
  };
  send({
    type: 'message_start',
    message: { id: `msg_${id}`, type: 'message', role: 'assistant', model, content: [], usage },
  });
  if ('call' in reply) {
    block({ type: 'tool_use', id: `toolu_${id}`, name: reply.call.name, input: {} }, [
      { type: 'input_json_delta', partial_json: JSON.stringify(reply.input) },
    ]);
  } else {
    if (reply.reasoning) {
      block({ type: 'thinking', thinking: '', signature: '' }, [
        { type: 'thinking_delta', thinking: reply.reasoning },
        { type: 'signature_delta', signature: 'c2ln' },
      ]);
    }
    block(
      { type: 'text', text: '' },
      words(reply.text).map((text) => ({ type: 'text_delta', text })),
    );
  }
  const stop_reason = 'call' in reply ? 'tool_use' : 'end_turn';
  send({ type: 'message_delta', delta: { stop_reason }, usage: { output_tokens: tokens.output } });
  send({ type: 'message_stop' });
}

/** One answer of the Responses API, which grows item by item. */
export function responsesAnswer(sendRaw: Send, id: string, model: string) {
  let sequence = 0;
  const send: Send = (event) => sendRaw({ ...event, sequence_number: sequence++ });
  const response = { id: `resp_${id}`, object: 'response', created_at: 1, model };
  const output: object[] = [];
  const idOf = (kind: string) => `${kind}_${id}${output.length || ''}`;
  const item = (whole: { id: string; [field: string]: unknown }, empty: object, events: object[]) => {
    const at = { item_id: whole.id, output_index: output.length };
    send({ type: 'response.output_item.added', ...at, item: { ...whole, ...empty } });
    for (const event of events) send({ ...at, ...event });
    send({ type: 'response.output_item.done', ...at, item: whole });
    output.push(whole);
  };
  send({ type: 'response.created', response: { ...response, status: 'in_progress', output: [] } });
  return {
    think(text: string, extra?: object) {
      const summary = [{ type: 'summary_text', text }];
      item({ type: 'reasoning', id: idOf('rs'), summary, ...extra }, { summary: [] }, [
        { type: 'response.reasoning_summary_text.delta', summary_index: 0, delta: text },
      ]);
    },
    say(text: string) {
      const content = [{ type: 'output_text', text, annotations: [] }];
      item(
        { type: 'message', id: idOf('msg'), role: 'assistant', status: 'completed', content },
        { content: [] },
        words(text).map((delta) => ({ type: 'response.output_text.delta', content_index: 0, delta })),
      );
    },
    call(call: ToolName, input: object, callId = `call_${id}`) {
      const delta = JSON.stringify(input);
      item(
        {
          type: 'function_call',
          id: idOf('fc'),
          call_id: callId,
          status: 'completed',
          ...call,
          arguments: delta,
        },
        { arguments: '' },
        [{ type: 'response.function_call_arguments.delta', delta }],
      );
    },
    callCustom: (call: ToolName, input: string) =>
      item({ type: 'custom_tool_call', id: idOf('ctc'), call_id: `call_${id}`, ...call, input }, {}, []),
    finish(tokens: typeof USAGE) {
      const usage = {
        input_tokens: tokens.input,
        input_tokens_details: { cached_tokens: tokens.cached },
        output_tokens: tokens.output,
        output_tokens_details: { reasoning_tokens: 0 },
        total_tokens: tokens.input + tokens.output,
      };
      send({ type: 'response.completed', response: { ...response, status: 'completed', output, usage } });
    },
  };
}

export function writeResponses(send: Send, reply: Reply, id: string, model: string, tokens = USAGE) {
  const answer = responsesAnswer(send, id, model);
  if ('call' in reply) {
    if (typeof reply.input === 'string') answer.callCustom(reply.call, reply.input);
    else answer.call(reply.call, reply.input);
  } else {
    if (reply.reasoning) answer.think(reply.reasoning);
    answer.say(reply.text);
  }
  answer.finish(tokens);
}
