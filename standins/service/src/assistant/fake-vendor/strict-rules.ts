// What real model servers refuse. The fake vendor takes only what all of them would take, and each rule links
// to where it is written.
import type { AiProvider } from '@orvelle/config/ai-providers.ts';

interface ToolCall {
  id: string;
  function: { name: string; arguments: string };
  extra_content?: { google?: { thought_signature?: string } };
}

interface ToolOffer {
  function: { name: string; parameters?: Schema };
}

interface CompletionMessage {
  role: string;
  content?: unknown;
  tool_calls?: ToolCall[];
  tool_call_id?: string;
  reasoning_content?: string;
  reasoning_details?: { data?: string }[];
}

export interface Completion {
  model: string;
  stream?: boolean;
  stream_options?: object;
  reasoning_effort?: string;
  tools?: ToolOffer[];
  messages: CompletionMessage[];
}

/** Whose rules a server has. Mistral is reached as any compatible server is, but has some of its own. */
export type VendorKind = AiProvider | 'mistral';

/** A refusal with its status. */
export type Refused = [status: number, sentence: string];

export interface Server {
  provider: VendorKind;
  /** Where the request was sent. */
  path?: string;
  /** The calls that this server's model has made in one step, by the id of each. */
  steps: ReadonlyMap<string, readonly string[]>;
  /** How many tokens fit. Any number does if it is undefined. */
  contextWindow?: number;
  isBlind: boolean;
}

/** What the server gives along with a call of its model, and wants back with it. */
export const signatureOf = (callId: string) => `signed-${callId}`;

/**
 * Google documents this value for calls that another model has made:
 * https://ai.google.dev/gemini-api/docs/thought-signatures
 */
const UNSIGNED = 'skip_thought_signature_validator';

const isAnswer = ({ role, tool_calls }: CompletionMessage) => role === 'assistant' && !tool_calls;
const partsOf = ({ content }: CompletionMessage): { type?: string }[] =>
  Array.isArray(content) ? content : [];

/**
 * Counted as most models do, at about four characters for each token. A picture costs the same whatever its
 * size.
 */
export function tokensOf({ messages, tools }: Completion) {
  const text = JSON.stringify([messages, tools]).replace(
    /data:[\w/+.-]+;base64,[\w+/=]+/g,
    'x'.repeat(1_000),
  );
  return Math.ceil(text.length / 4);
}

type Rule = (request: Completion, server: Server) => Refused | string | false | undefined;

/**
 * https://github.com/ggml-org/llama.cpp/blob/master/models/templates/mistralai-Mistral-Nemo-Instruct-2407.jinja
 */
const turnsAlternate: Rule = ({ messages }) =>
  messages
    .filter((message) => message.role === 'user' || isAnswer(message))
    .some(({ role }, index) => (role === 'user') !== (index % 2 === 0)) &&
  'After the optional system message, conversation roles must alternate user/assistant/user/assistant/...';

/**
 * https://github.com/ggml-org/llama.cpp/blob/master/models/templates/mistralai-Ministral-3-14B-Reasoning-2512.jinja.
 * Anthropic takes no blank one either: https://github.com/LibreChat-AI/agents/pull/124
 */
const answersHaveText: Rule = ({ messages }) =>
  messages.some((message) => isAnswer(message) && !String(message.content ?? '').trim()) &&
  'Assistant message must have a string or a list of chunks in content or a list of tool calls.';

/** https://github.com/ggml-org/llama.cpp/blob/master/models/templates/Qwen3.5-0.8B.jinja */
const systemComesFirst: Rule = ({ messages }) =>
  messages.slice(1).some(({ role }) => role === 'system') && 'System message must be at the beginning.';

/** https://platform.openai.com/docs/guides/function-calling */
const callsStandWithResults: Rule = ({ messages }) => {
  const expected: string[] = [];
  for (const { role, tool_calls = [], tool_call_id = '' } of messages) {
    if (role === 'tool' ? !expected.includes(tool_call_id) : expected.length > 0)
      return "An assistant message with 'tool_calls' must be followed by tool messages responding to each 'tool_call_id'.";
    if (role === 'tool') expected.splice(expected.indexOf(tool_call_id), 1);
    expected.push(...tool_calls.map(({ id }) => id));
  }
  return expected.length > 0 && 'A tool call has no result.';
};

const callsOf = ({ messages }: Completion) => messages.flatMap(({ tool_calls = [] }) => tool_calls);

/**
 * Mistral's templates want ids of nine letters or digits. OpenAI takes up to 40 characters, and Anthropic no
 * id twice: https://github.com/camel-ai/camel/issues/2215
 */
const idsAreShort: Rule = (request, { provider }) => {
  const ids = callsOf(request).map(({ id }) => id);
  if (new Set(ids).size < ids.length) return '`tool_use` ids must be unique';
  const isFit = provider === 'openai' ? /^.{1,40}$/ : /^[a-zA-Z0-9]{9}$/;
  return ids.some((id) => !isFit.test(id)) && 'Tool call IDs should be alphanumeric strings with length 9!';
};

/**
 * A model that makes single calls refuses several in one message. Only what this model has called in one step
 * may stand together:
 * https://github.com/ggml-org/llama.cpp/blob/master/models/templates/meta-llama-Llama-3.1-8B-Instruct.jinja
 */
const callsAreSingle: Rule = ({ messages }, { steps }) =>
  messages.some(
    ({ tool_calls: calls = [] }) =>
      calls.length > 1 && calls.some(({ id }) => steps.get(id)?.length !== calls.length),
  ) && 'This model only supports single tool-calls at once!';

/**
 * Kimi wants its thoughts back with each call, and DeepSeek with each answer as soon as there are tools:
 * https://platform.moonshot.ai/docs/guide/use-kimi-k2-thinking-model,
 * https://api-docs.deepseek.com/guides/thinking_mode and https://github.com/MoonshotAI/kimi-cli/issues/2141
 */
const thoughtsComeBack: Rule = ({ messages, tools }, { provider }) =>
  messages.some(
    ({ role, tool_calls, reasoning_content }) =>
      role === 'assistant' &&
      !reasoning_content &&
      ((provider === 'kimi' && tool_calls) || (provider === 'deepseek' && tools)),
  ) && 'The `reasoning_content` in the thinking mode must be passed back to the API.';

/** https://ai.google.dev/gemini-api/docs/thought-signatures */
const callsAreSigned: Rule = ({ messages }, { provider }) =>
  provider === 'google' &&
  messages.some(({ tool_calls: [first] = [] }) => {
    const signature = first?.extra_content?.google?.thought_signature;
    return first && signature !== UNSIGNED && signature !== signatureOf(first.id);
  }) &&
  'Function call is missing a thought_signature in functionCall parts.';

/** https://openrouter.ai/docs/use-cases/reasoning-tokens#preserving-reasoning-blocks */
const stepsKeepTheirReasoning: Rule = ({ messages }, { provider }) =>
  provider === 'openrouter' &&
  messages
    .slice(messages.findLastIndex(({ role }) => role === 'user'))
    .some(
      ({ tool_calls: [first] = [], reasoning_details: [detail] = [] }) =>
        first && detail?.data !== signatureOf(first.id),
    ) &&
  'Function call is missing a thought_signature in functionCall parts.';

/** https://github.com/openai/openai-openapi/issues/541 */
const toolsNeedTheResponsesApi: Rule = ({ tools, reasoning_effort }, { provider, path }) =>
  provider === 'openai' &&
  !path?.endsWith('/responses') &&
  tools &&
  reasoning_effort !== 'none' &&
  'Function tools with reasoning_effort are not supported for this model in /v1/chat/completions. To use function tools, use /v1/responses.';

/**
 * https://github.com/avante-corp/avante.nvim/issues/2347 and https://github.com/BerriAI/litellm/issues/30835
 */
const nothingIsExtra: Rule = ({ stream_options, messages }, { provider }) =>
  provider === 'mistral' &&
  (stream_options || messages.some((message) => message.reasoning_content !== undefined)) && [
    422,
    'Extra inputs are not permitted',
  ];

/** https://github.com/QwenLM/qwen-code/pull/2320 */
const textsAreStrings: Rule = ({ messages }, { provider }) =>
  provider === 'deepseek' &&
  messages.map(partsOf).some((parts) => parts.length > 0 && parts.every(({ type }) => type === 'text')) &&
  'Failed to deserialize the JSON body into the target type: invalid type: sequence, expected a string';

/**
 * https://github.com/ggml-org/llama.cpp/blob/master/tools/server/README.md#get-v1models-openai-compatible-model-info-api
 * and, for OpenRouter, https://github.com/NousResearch/hermes-agent/pull/23411
 */
const blindModelsGetNoPictures: Rule = ({ messages }, { isBlind, provider }) =>
  isBlind &&
  messages.flatMap(partsOf).some(({ type }) => type !== 'text') &&
  (provider === 'openrouter'
    ? [404, 'No endpoints found that support image input']
    : [
        500,
        'image input is not supported - hint: if this is unexpected, you may need to provide the mmproj',
      ]);

/** https://github.com/ggml-org/llama.cpp/pull/15780 */
const windowIsKept: Rule = (request, { contextWindow = Infinity }) => {
  const tokens = tokensOf(request);
  return (
    tokens > contextWindow &&
    `request (${tokens} tokens) exceeds the available context size (${contextWindow} tokens), try increasing it`
  );
};

interface Schema {
  type?: unknown;
  properties?: Record<string, Schema>;
  items?: Schema;
}

const isTyped = ({ properties = {}, items }: Schema): boolean =>
  Object.values(properties).every((field) => field.type !== undefined && isTyped(field)) &&
  (!items || isTyped(items));

/** https://github.com/ggml-org/llama.cpp/blob/master/models/templates/google-gemma-4-31B-it.jinja */
const fieldsHaveTypes: Rule = ({ tools = [] }) => {
  const untyped = tools.find(({ function: { parameters } }) => parameters && !isTyped(parameters));
  return untyped && `Unable to generate the parser for ${untyped.function.name}: a field has no type.`;
};

/**
 * Gateways hand the schemas on to Google, which has no field for these:
 * https://github.com/databricks/unity-gateway/issues/491
 */
const FOREIGN_KEYWORD = /"(\$schema|additionalProperties|propertyNames|exclusiveM\w+|const|allOf|oneOf)":/;

const schemasArePlain: Rule = ({ tools }) => {
  const [, keyword] = FOREIGN_KEYWORD.exec(JSON.stringify(tools) ?? '') ?? [];
  return keyword && `Invalid JSON payload received. Unknown name "${keyword}": Cannot find field.`;
};

const RULES = [
  fieldsHaveTypes,
  schemasArePlain,
  turnsAlternate,
  answersHaveText,
  systemComesFirst,
  callsStandWithResults,
  idsAreShort,
  callsAreSingle,
  thoughtsComeBack,
  callsAreSigned,
  stepsKeepTheirReasoning,
  toolsNeedTheResponsesApi,
  nothingIsExtra,
  textsAreStrings,
  blindModelsGetNoPictures,
  windowIsKept,
];

/** Why the strictest real server would refuse the request, or undefined if each would take it. */
export function refusalOf(request: Completion, server: Server): Refused | undefined {
  for (const rule of RULES) {
    const refused = rule(request, server);
    if (refused) return typeof refused === 'string' ? [400, refused] : refused;
  }
  return undefined;
}
