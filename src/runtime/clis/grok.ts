import { randomUUID } from 'node:crypto';
import { globSync, mkdirSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { MAX_RESULT_BYTES } from '@orvelle/agent-core/tool-set.ts';
import { product } from '@orvelle/config/product.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import { acpTurn, type Dialect, INITIALIZE } from './acp.ts';
import { type Adapter, type Cli, flag, type Sink, type Turn } from './adapter.ts';
import { type Lines, type RpcLine, rpc, withLines } from './json-lines.ts';

interface ModelState {
  currentModelId: string;
  availableModels: {
    modelId: string;
    name: string;
    _meta: { reasoningEfforts?: { value: string }[]; reasoningEffort?: string; totalContextTokens?: number };
  }[];
}

interface Greeting {
  authMethods: { id: string }[];
  _meta: { modelState: ModelState };
}

interface PromptResult {
  _meta?: { modelId?: string; inputTokens?: number; usage?: { inputTokens: number; outputTokens: number } };
}

const SWITCHED_OFF = [
  // These make further model calls, only for Grok's own screens.
  ...['TURN_SUMMARY', 'TITLE_REFRESH', 'SESSION_RECAP'],
  ...['ASK_USER_QUESTION', 'SUBAGENTS', 'BACKEND_SEARCH', 'MEMORY'],
  // Grok also loads what the person has set up for other CLIs.
  ...['CLAUDE', 'CURSOR'].flatMap((tool) =>
    ['MCPS', 'HOOKS', 'RULES', 'SKILLS', 'AGENTS'].map((kind) => `${tool}_${kind}_ENABLED`),
  ),
];
const PROFILE = { name: product.protocol, description: product.name };
const LONG_RESULTS = { GROK_MAX_MCP_OUTPUT_BYTES: String(MAX_RESULT_BYTES) };
const AGENT = {
  args: ['agent', '--no-leader', 'stdio'],
  env: { ...Object.fromEntries(SWITCHED_OFF.map((name) => [`GROK_${name}`, '0'])), ...LONG_RESULTS },
};

export const grok: Adapter = {
  displayName: 'Grok',
  binary: 'grok',
  readsPdf: false,
  keepsEffort: true,
  managedEnv: { GROK_DISABLE_AUTOUPDATER: '1' },
  homeVariables: ['GROK_HOME'],

  isSignedIn: async (cli) =>
    (await greet(cli)).authMethods.some(({ id }) => id === 'cached_token' || id === 'xai.api_key'),

  async models(cli) {
    const { availableModels, currentModelId } = (await greet(cli))._meta.modelState;
    return availableModels.map(({ modelId, name, _meta }) => ({
      id: modelId,
      name,
      recommended: modelId === currentModelId,
      effortLevels: _meta.reasoningEfforts?.map((level) => level.value).reverse(),
      defaultEffort: _meta.reasoningEffort,
      contextWindow: _meta.totalContextTokens,
    }));
  },

  run: (cli, turn, sink) =>
    turn.ephemeral ? leavingNoHistory(cli, (own) => playTurn(own, turn, sink)) : playTurn(cli, turn, sink),

  terminal({ servers, model, instructions }, privateFolder) {
    // No flag adds a tool server, but the file of an agent can. Its
    // front matter is YAML, and JSON is valid YAML.
    const path = join(privateFolder, 'agent.md');
    const mcpServers = servers.map(({ name, url }) => ({ [name]: { type: 'http', url } }));
    writeFileSync(path, `---\n${JSON.stringify({ ...PROFILE, mcpServers })}\n---\n`, { mode: 0o600 });
    return {
      args: [
        '--always-approve',
        `--agent=${path}`,
        ...flag('--model', model),
        ...flag('--rules', instructions),
      ],
      env: LONG_RESULTS,
    };
  },
};

const playTurn = (cli: Cli, turn: Turn, sink: Sink) =>
  withLines(cli, AGENT, async (lines: Lines<RpcLine>) => {
    const { session, result } = await acpTurn<PromptResult, { models?: ModelState }>(
      lines,
      { cli, turn, sink },
      dialect(turn),
    );
    const { usage, inputTokens, modelId } = result._meta ?? {};
    const model = session.models?.availableModels.find((model) => model.modelId === modelId);
    return (
      usage && {
        inputTokens: usage.inputTokens,
        outputTokens: usage.outputTokens,
        contextTokens: inputTokens,
        contextWindow: model?._meta.totalContextTokens,
      }
    );
  });

/**
 * Grok keeps every prompt in a history for each folder, even when the session was deleted. So such a turn
 * runs in a folder of its own, and the history of that folder is removed.
 */
async function leavingNoHistory<Result>(cli: Cli, use: (cli: Cli) => Promise<Result>) {
  // Grok names the folder of a history after the path that it ran in. If the path is
  // long, only its end remains, in lower case.
  const name = randomUUID().slice(-12);
  const cwd = join(cli.cwd, name);
  mkdirSync(cwd);
  try {
    // Grok's search index would also keep the text of a deleted session.
    return await use({ ...cli, cwd, env: { ...cli.env, GROK_SESSION_SEARCH: '0' } });
  } finally {
    const sessions = join(cli.env.GROK_HOME || join(homedir(), '.grok'), 'sessions');
    const kept = globSync(`*${name}*`, { cwd: sessions }).map((entry) => join(sessions, entry));
    // Windows removes nothing that is open, and virus scanners read what is new. So this tries again for a while.
    for (const path of [cwd, ...kept]) await rm(path, { recursive: true, force: true, maxRetries: 5 });
  }
}

const greet = (cli: Cli) =>
  withLines(cli, AGENT, (lines: Lines<RpcLine>) => rpc(lines)<Greeting>('initialize', INITIALIZE));

/** The model reaches every tool of a server through the tool `use_tool`, and names it "<server>__<tool>". */
const dialect = ({ servers, instructions }: Turn): Dialect => ({
  session: {
    mcpServers: servers.map(({ name, url }) => ({ type: 'http', name, url, headers: [] })),
    _meta: {
      // The instructions are given twice. When a model is chosen, Grok reads only the profile. When a session
      // is resumed without a choice, it reads only the override.
      systemPromptOverride: instructions,
      yoloMode: false,
      agentProfile: { ...PROFILE, promptBody: instructions, tools: ['search_tool', 'use_tool'] },
    },
  },
  // If the prompt comes before this notification, Grok tells the model not to use the tools.
  readyOn: servers.length > 0 ? '_x.ai/mcp_initialized' : undefined,
  forgetWith: '_x.ai/session/delete',

  ourTool({ title, rawInput, _meta }) {
    const tool = _meta?.['x.ai/tool']?.name === 'use_tool' ? String(rawInput?.tool_name) : '';
    // The model can have Grok read the arguments from a file, which may lie anywhere. Only a different title
    // shows that, and such a call is refused.
    if (title !== 'use_tool' && title !== tool) return undefined;
    return servers.some(({ name }) => tool.startsWith(`${name}__`)) ? `mcp__${tool}` : undefined;
  },
  toolInput: ({ rawInput }) => rawInput?.tool_input ?? rawInput,
  toolResult({ rawOutput }) {
    // The output has a single member, which is named after the outcome.
    const outcome = isRecord(rawOutput) && isRecord(rawOutput.output) ? rawOutput.output : {};
    return Object.values(outcome).find((value) => typeof value === 'string');
  },
});
