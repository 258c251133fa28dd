import { MAX_RESULT_BYTES } from '@orvelle/agent-core/tool-set.ts';
import type { TokenUsage } from '@orvelle/runner-protocol/run-events.ts';
import {
  type Adapter,
  createDraft,
  flag,
  type McpServer,
  type ResultContent,
  type Sink,
  type Turn,
  textOf,
} from './adapter.ts';
import { runToEnd } from './cli-process.ts';
import { type Lines, withLines } from './json-lines.ts';

interface Usage {
  input_tokens: number;
  output_tokens: number;
  cache_read_input_tokens?: number;
  cache_creation_input_tokens?: number;
}

type Block =
  | { type: 'tool_use'; id: string; name: string; input: unknown }
  | { type: 'tool_result'; tool_use_id: string; is_error?: boolean; content: ResultContent };

interface Message {
  model: string;
  usage: Usage;
  content: string | Block[];
}

interface Model {
  value: string;
  displayName: string;
  supportedEffortLevels?: string[];
}

type Line =
  | { type: 'control_response'; response: { response: { models: Model[] } } }
  | { type: 'system'; subtype: string; session_id: string; error?: string }
  | {
      type: 'stream_event';
      event: { type?: string; delta?: { text?: string; thinking?: string } };
      /** On the end of an answer that broke off. Its request is sent again. */
      abandoned_blocks?: object;
    }
  | { type: 'assistant' | 'user'; message: Message }
  | {
      type: 'result';
      is_error: boolean;
      result?: string;
      errors?: string[];
      usage: Usage;
      modelUsage?: Record<string, { contextWindow?: number }>;
    };

const HEADLESS = [
  '-p',
  '--input-format=stream-json',
  '--output-format=stream-json',
  '--verbose',
  '--include-partial-messages',
  // Leaves the model only the tools that the turn names, and loads none
  // of the person's hooks, servers or skills.
  '--tools=',
  '--permission-mode=dontAsk',
  '--setting-sources=',
  '--strict-mcp-config',
  '--disable-slash-commands',
  // Without this, a resumed conversation keeps the instructions of its first turn.
  '--system-prompt-snapshot=off',
];

export const claudeCode: Adapter = {
  displayName: 'Claude Code',
  binary: 'claude',
  readsPdf: true,
  keepsEffort: false,
  managedEnv: { DISABLE_AUTOUPDATER: '1' },
  homeVariables: ['CLAUDE_CONFIG_DIR'],

  isSignedIn: async (cli) => (await runToEnd(cli, { args: ['auth', 'status'] })).succeeded,

  models: (cli) =>
    withLines(cli, { args: HEADLESS }, async (lines: Lines<Line>) => {
      lines.send(initialize({}));
      const models = await new Promise<Model[]>((resolve) => {
        lines.onLine = (line) => line.type === 'control_response' && resolve(line.response.response.models);
      });
      return models.map((model) => ({
        id: model.value,
        name: model.displayName,
        recommended: model.value === 'default',
        effortLevels: model.supportedEffortLevels,
      }));
    }),

  run(cli, turn, sink) {
    const mcp = mcpSettings(turn.servers);
    const args = [
      ...HEADLESS,
      ...mcp.args,
      ...flag('--model', turn.model),
      ...flag('--resume', turn.conversationId),
      // The newer models always think. For them the lowest effort comes closest to "off".
      ...(turn.effort === 'off' ? ['--thinking=disabled', '--effort=low'] : flag('--effort', turn.effort)),
      ...(turn.ephemeral ? ['--no-session-persistence'] : []),
    ];
    return withLines(cli, { args, env: mcp.env }, (lines: Lines<Line>) => {
      lines.send(initialize({ appendSystemPrompt: turn.instructions }));
      // Without `client_composed`, "@/any/file" in the prompt pastes that file in.
      lines.send({ type: 'user', message: { role: 'user', content: content(turn) }, client_composed: true });
      return new Promise<TokenUsage>((resolve, reject) => {
        lines.onLine = turnReader(sink, resolve, reject);
      });
    });
  },

  terminal({ servers, model, instructions }) {
    const { args, env } = mcpSettings(servers);
    const setup = [...flag('--model', model), ...flag('--append-system-prompt', instructions)];
    return { args: ['--dangerously-skip-permissions', ...args, ...setup], env };
  },
};

const initialize = (fields: object) => ({
  type: 'control_request',
  request_id: 'initialize',
  request: { subtype: 'initialize', ...fields },
});

/**
 * The addresses hold secrets, and arguments can be read in the process list. So the arguments name variables,
 * which the CLI replaces in an address. See https://github.com/anthropics/claude-code/issues/52619.
 */
function mcpSettings(servers: McpServer[]) {
  const entries = servers.map(({ name, timeoutMs }, index) => [
    name,
    { type: 'http', url: `\${TOOLS_URL_${index}}`, timeout: timeoutMs, alwaysLoad: true },
  ]);
  return {
    args: [
      `--mcp-config=${JSON.stringify({ mcpServers: Object.fromEntries(entries) })}`,
      ...flag('--allowedTools', servers.map(({ name }) => `mcp__${name}`).join()),
    ],
    env: {
      ...Object.fromEntries(servers.map(({ url }, index) => [`TOOLS_URL_${index}`, url])),
      MAX_MCP_OUTPUT_TOKENS: String(MAX_RESULT_BYTES / 2),
    },
  };
}

const content = ({ files = [], prompt }: Turn) => [
  ...files.map(({ mediaType, base64 }) => ({
    type: mediaType.startsWith('image/') ? 'image' : 'document',
    source: { type: 'base64', media_type: mediaType, data: base64 },
  })),
  { type: 'text', text: prompt },
];

const inputTokens = (usage: Usage) =>
  usage.input_tokens + (usage.cache_read_input_tokens ?? 0) + (usage.cache_creation_input_tokens ?? 0);

function turnReader(sink: Sink, done: (usage: TokenUsage) => void, fail: (error: Error) => void) {
  let lastAnswer: Message | undefined;
  const draft = createDraft(sink);
  return (line: Line) => {
    switch (line.type) {
      case 'system':
        // The CLI would go on trying for minutes, although only the person can sign it in.
        if (line.error === 'authentication_failed') return fail(new Error('Not logged in'));
        if (line.subtype === 'api_retry') draft.retry();
        return line.subtype === 'init' && sink.conversation(line.session_id);
      case 'stream_event': {
        if (line.abandoned_blocks) return draft.retry();
        const { text, thinking } = line.event.delta ?? {};
        if (thinking) draft.text('reasoning', thinking);
        return text && draft.text('delta', text);
      }
      case 'assistant':
        lastAnswer = line.message;
        draft.settle();
        return readBlocks(line.message, sink);
      case 'user':
        return readBlocks(line.message, sink);
      case 'result':
        // A turn that the API refused also ends with the subtype "success".
        if (line.is_error)
          return fail(new Error(line.result || line.errors?.join('\n') || 'The turn failed'));
        return done({
          inputTokens: inputTokens(line.usage),
          outputTokens: line.usage.output_tokens,
          contextTokens: lastAnswer && inputTokens(lastAnswer.usage),
          contextWindow: lastAnswer && line.modelUsage?.[lastAnswer.model]?.contextWindow,
        });
    }
  };
}

function readBlocks({ content }: Message, sink: Sink) {
  for (const block of Array.isArray(content) ? content : []) {
    if (block.type === 'tool_use') sink.toolStarted(block.id, block.name, block.input);
    if (block.type === 'tool_result') {
      // Claude Code puts its own words about a call into a tag.
      const text = textOf(block.content).replace(/^<tool_use_error>(.*)<\/tool_use_error>$/s, '$1');
      sink.toolEnded(block.tool_use_id, { failed: block.is_error === true, text });
    }
  }
}
