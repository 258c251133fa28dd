import { MAX_RESULT_BYTES } from '@orvelle/agent-core/tool-set.ts';
import { product } from '@orvelle/config/product.ts';
import type { TokenUsage } from '@orvelle/runner-protocol/run-events.ts';
import {
  type Adapter,
  type Cli,
  createDraft,
  flag,
  type ResultContent,
  type Sink,
  type Turn,
  textOf,
} from './adapter.ts';
import { type Lines, type Rpc, type RpcHandlers, type RpcLine, rpc, withLines } from './json-lines.ts';

interface Config {
  model?: string | null;
  model_reasoning_effort?: string | null;
  mcp_servers?: object;
}

interface Model {
  model: string;
  displayName: string;
  isDefault: boolean;
  defaultReasoningEffort: string;
  supportedReasoningEfforts: { reasoningEffort: string }[];
}

type Item =
  | { type: 'agentMessage'; delivery?: string; text: string }
  | {
      type: 'mcpToolCall';
      id: string;
      server: string;
      tool: string;
      arguments: unknown;
      status: string;
      result?: { content: ResultContent } | null;
      error?: { message: string } | null;
    };

interface TokenCounts {
  last: { inputTokens: number; outputTokens: number };
  modelContextWindow: number | null;
}

const FEATURES_OFF = [
  'shell_tool',
  'view_image',
  'apps',
  'plugins',
  'hooks',
  'goals',
  'image_generation',
  'sleep_tool',
];
const RESULT_TOKENS = MAX_RESULT_BYTES / 4;
/**
 * Codex can offer a server's tools to the model in three ways: directly, "deferred" until the model searches
 * for them, or in "code_mode", where it calls them from a script. Ours are left out of the last two.
 */
const SHOWN_DIRECTLY = ['deferred', 'code_mode'];

export const codex: Adapter = {
  displayName: 'Codex',
  binary: 'codex',
  readsPdf: false,
  keepsEffort: true,
  managedEnv: {},
  homeVariables: ['CODEX_HOME'],

  isSignedIn: (cli) =>
    withAppServer(cli, {}, async (request) => {
      const { account, requiresOpenaiAuth } = await request<Record<string, unknown>>('account/read');
      return Boolean(account) || requiresOpenaiAuth === false;
    }),

  models: (cli) =>
    withAppServer(cli, {}, async (request) => {
      const config = await readConfig(request, cli);
      const { data } = await request<{ data: Model[] }>('model/list');
      return data.map((model) => ({
        id: model.model,
        name: model.displayName,
        recommended: config.model ? model.model === config.model : model.isDefault,
        effortLevels: model.supportedReasoningEfforts.map((level) => level.reasoningEffort),
        defaultEffort: config.model_reasoning_effort ?? model.defaultReasoningEffort,
      }));
    }),

  run(cli, turn, sink) {
    const end = Promise.withResolvers<TokenUsage>();
    return withAppServer(cli, turnHandlers(sink, end), async (request) => {
      const settings = threadSettings(cli, turn, await readConfig(request, cli));
      const { thread } = await request<{ thread: { id: string } }>(
        turn.conversationId ? 'thread/resume' : 'thread/start',
        turn.conversationId
          ? { ...settings, threadId: turn.conversationId, excludeTurns: true }
          : { ...settings, ephemeral: turn.ephemeral },
      );
      sink.conversation(thread.id);
      const images = (turn.files ?? []).map(({ mediaType, base64 }) => ({
        type: 'image',
        url: `data:${mediaType};base64,${base64}`,
      }));
      const start = request('turn/start', {
        threadId: thread.id,
        input: [...images, { type: 'text', text: turn.prompt }],
        effort: turn.effort === 'off' ? 'none' : turn.effort,
        summary: 'auto',
        // A thread keeps the `developerInstructions` of its first turn, even if a resume names others.
        // See https://github.com/openai/codex/issues/19045.
        additionalContext: { instructions: { kind: 'application', value: turn.instructions } },
        // Without an environment, the shell and file tools have nothing to act on.
        // See https://github.com/openai/codex/blob/014742db1f0a687a98ae4fc8f57264bd57186116/codex-rs/app-server-protocol/src/protocol/v2/turn.rs.
        environments: [],
      });
      return (await Promise.all([end.promise, start]))[0];
    });
  },

  terminal({ servers, model, instructions }) {
    const env: Record<string, string> = {};
    const settings = [
      `developer_instructions=${JSON.stringify(instructions)}`,
      `tool_output_token_limit=${RESULT_TOKENS}`,
    ];
    // The token at the end of an address must not be an argument, and Codex replaces no variable in an
    // address. So the token travels as a bearer.
    for (const [index, { name, url, timeoutMs }] of servers.entries()) {
      const cut = url.lastIndexOf('/');
      env[`TOOLS_TOKEN_${index}`] = url.slice(cut + 1);
      const fields = [
        `url=${JSON.stringify(url.slice(0, cut))}`,
        `bearer_token_env_var="TOOLS_TOKEN_${index}"`,
        `tool_timeout_sec=${timeoutMs / 1000}`,
        'default_tools_approval_mode="approve"',
        `omit_tools_from=${JSON.stringify(SHOWN_DIRECTLY)}`,
      ];
      settings.push(`mcp_servers.${name}={${fields.join()}}`);
    }
    const unasked = ['--ask-for-approval=never', '--sandbox=workspace-write'];
    return {
      args: [...unasked, ...flag('--model', model), ...settings.flatMap((line) => ['-c', line])],
      env,
    };
  },
};

const withAppServer = <Result>(cli: Cli, handlers: RpcHandlers, talk: (request: Rpc) => Promise<Result>) =>
  withLines(cli, { args: ['app-server'] }, async (lines: Lines<RpcLine>) => {
    const request = rpc(lines, handlers);
    await request('initialize', {
      clientInfo: { name: product.protocol, version: '1' },
      capabilities: { experimentalApi: true },
    });
    lines.send({ method: 'initialized' });
    return talk(request);
  });

const readConfig = async (request: Rpc, { cwd }: Cli) =>
  (await request<{ config: Config }>('config/read', { cwd })).config;

function threadSettings(cli: Cli, turn: Turn, config: Config) {
  const theirs = Object.keys(config.mcp_servers ?? {}).map((name) => [name, { enabled: false }]);
  const ours = turn.servers.map(({ name, url, timeoutMs }) => [
    name,
    {
      url,
      enabled: true,
      required: true,
      tool_timeout_sec: timeoutMs / 1000,
      default_tools_approval_mode: 'approve',
      omit_tools_from: SHOWN_DIRECTLY,
    },
  ]);
  return {
    cwd: cli.cwd,
    model: turn.model,
    approvalPolicy: 'never',
    sandbox: 'read-only',
    config: {
      tool_output_token_limit: RESULT_TOKENS,
      web_search: 'disabled',
      agents: { enabled: false },
      features: Object.fromEntries(FEATURES_OFF.map((feature) => [feature, false])),
      mcp_servers: Object.fromEntries([...theirs, ...ours]),
    },
  };
}

function turnHandlers(sink: Sink, end: PromiseWithResolvers<TokenUsage>): RpcHandlers {
  let usage: TokenUsage = {};
  let thisTurn: string | undefined;
  const draft = createDraft(sink);
  return {
    'turn/started'({ turn }: { turn: { id: string } }) {
      thisTurn ??= turn.id;
    },
    'item/agentMessage/delta': ({ delta }: { delta: string }) => draft.text('delta', delta),
    'item/reasoning/summaryTextDelta': ({ delta }: { delta: string }) => draft.text('reasoning', delta),
    'item/started'({ item }: { item: Item }) {
      if (item.type === 'mcpToolCall')
        sink.toolStarted(item.id, `mcp__${item.server}__${item.tool}`, item.arguments);
    },
    error({ willRetry }: { willRetry?: boolean }) {
      if (willRetry) draft.retry();
    },
    'item/completed'({ item }: { item: Item }) {
      draft.settle();
      if (item.type === 'mcpToolCall') {
        const text = item.error?.message ?? textOf(item.result?.content);
        sink.toolEnded(item.id, { failed: item.status !== 'completed', text });
      } else if (item.delivery === 'async') {
        // A question from Codex's own tool. It comes as one whole text,
        // and Codex does not wait for an answer.
        sink.text('delta', `${item.text}\n\n`);
      }
    },
    'thread/tokenUsage/updated'({ turnId, tokenUsage }: { turnId: string; tokenUsage: TokenCounts }) {
      // The total covers the whole conversation, so the figures of each model call are added up. After a
      // resume Codex first repeats those of the turn before, which are left out.
      if (turnId !== thisTurn) return;
      const { last, modelContextWindow } = tokenUsage;
      usage = {
        inputTokens: (usage.inputTokens ?? 0) + last.inputTokens,
        outputTokens: (usage.outputTokens ?? 0) + last.outputTokens,
        contextTokens: last.inputTokens,
        contextWindow: modelContextWindow ?? undefined,
      };
    },
    'turn/completed'({ turn }: { turn: { status: string; error?: { message: string } | null } }) {
      if (turn.status === 'completed') end.resolve(usage);
      else end.reject(new Error(turn.error?.message ?? `The turn was ${turn.status}`));
    },
  };
}
