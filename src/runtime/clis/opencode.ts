import { writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { readJsonFile } from '@orvelle/agent-core/json-file.ts';
import { mintToken } from '@orvelle/agent-core/secret-token.ts';
import { MAX_RESULT_BYTES } from '@orvelle/agent-core/tool-set.ts';
import { product } from '@orvelle/config/product.ts';
import { fieldsOf, listOf } from '@orvelle/utils/helpers/records.ts';
import { safeJson } from '@orvelle/utils/helpers/safe-json.ts';
import { acpTurn, type Dialect } from './acp.ts';
import { type Adapter, type Cli, flag, type McpServer, type Turn } from './adapter.ts';
import { runToEnd } from './cli-process.ts';
import { type Lines, type RpcLine, withLines } from './json-lines.ts';
import { freePort, watchEvents } from './opencode-events.ts';

interface Model {
  providerID: string;
  id: string;
  name: string;
  variants?: object;
  limit?: { context?: number };
  cost?: { input: number };
  release_date?: string;
}

interface PromptResult {
  usage?: {
    inputTokens: number;
    outputTokens: number;
    cachedReadTokens?: number;
    cachedWriteTokens?: number;
  };
}

const AGENT = product.protocol;

export const opencode: Adapter = {
  displayName: 'OpenCode',
  binary: 'opencode',
  readsPdf: true,
  keepsEffort: true,
  managedEnv: { OPENCODE_DISABLE_AUTOUPDATE: '1' },
  homeVariables: ['XDG_DATA_HOME', 'XDG_STATE_HOME'],

  // OpenCode lists only models that it can call, and some are free and need no account.
  isSignedIn: async (cli) => (await listModels(cli)).length > 0,

  async models(cli) {
    const [models, chosen] = await Promise.all([listModels(cli), chosenModel(cli)]);
    const recommended = models.some((model) => idOf(model) === chosen) ? chosen : newestOwn(models);
    return models.map((model) => ({
      id: idOf(model),
      name: model.name,
      recommended: idOf(model) === recommended,
      effortLevels: Object.keys(model.variants ?? {}),
      contextWindow: model.limit?.context || undefined,
    }));
  },

  defaultModel: async (cli) => (await chosenModel(cli)) ?? newestOwn(await listModels(cli)),

  async run(cli, turn, sink) {
    const port = await freePort();
    const password = mintToken();
    const command = { args: ['acp', '--pure', `--port=${port}`], env: turnEnv(turn, password) };
    return withLines(cli, command, async (lines: Lines<RpcLine>) => {
      const { result, context } = await acpTurn<PromptResult>(
        lines,
        { cli, turn, sink },
        {
          ...dialect(turn.servers),
          watch: (watcher) => void watchEvents(port, password, watcher).catch(() => {}),
        },
      );
      if (!result.usage) return undefined;
      // The usage covers only the last model call of the turn.
      const { inputTokens, cachedReadTokens = 0, cachedWriteTokens = 0, outputTokens } = result.usage;
      return { inputTokens: inputTokens + cachedReadTokens + cachedWriteTokens, outputTokens, ...context };
    });
  },

  terminal({ servers, model, instructions }, privateFolder) {
    const path = join(privateFolder, 'instructions.md');
    writeFileSync(path, instructions, { mode: 0o600 });
    return { args: ['--auto', ...flag('--model', model)], env: configEnv(servers, { instructions: [path] }) };
  },
};

function turnEnv({ servers, instructions, ephemeral }: Turn, password: string) {
  const ours = Object.fromEntries(servers.map(({ name }) => [`${name}_*`, 'allow']));
  return {
    ...configEnv(servers, {
      share: 'disabled',
      snapshot: false,
      default_agent: AGENT,
      agent: {
        // The last matching rule wins, and the model is not shown a tool that is denied.
        // See https://github.com/anomalyco/opencode/issues/37935.
        [AGENT]: { mode: 'primary', prompt: instructions, permission: { '*': 'deny', ...ours } },
        title: { disable: true },
      },
    }),
    OPENCODE_DISABLE_PROJECT_CONFIG: '1',
    OPENCODE_DISABLE_CLAUDE_CODE: '1',
    // This command also opens an HTTP API on loopback. Without a password it would hand the person's keys to
    // any local program. See https://github.com/anomalyco/opencode/issues/14407.
    OPENCODE_SERVER_PASSWORD: password,
    ...(ephemeral && { OPENCODE_DB: ':memory:' }),
  };
}

function configEnv(servers: McpServer[], settings: object) {
  const config = {
    mcp: Object.fromEntries(
      servers.map(({ name, url, timeoutMs }) => [
        name,
        { type: 'remote', url, enabled: true, oauth: false, timeout: timeoutMs },
      ]),
    ),
    tool_output: { max_bytes: MAX_RESULT_BYTES, max_lines: MAX_RESULT_BYTES },
    ...settings,
  };
  // OpenCode replaces "{env:…}" and "{file:…}" anywhere in its settings before it parses them.
  // See https://github.com/anomalyco/opencode/issues/43691.
  return { OPENCODE_CONFIG_CONTENT: JSON.stringify(config).replace(/\{(?=env:|file:)/g, '\\u007b') };
}

/** OpenCode names an MCP tool "<server>_<tool>". */
const dialect = (servers: McpServer[]): Dialect => ({
  session: {},
  ourTool({ title = '' }) {
    const server = servers.find(({ name }) => title.startsWith(`${name}_`));
    return server && `mcp__${server.name}__${title.slice(server.name.length + 1)}`;
  },
  toolInput: ({ rawInput }) => rawInput,
});

const idOf = ({ providerID, id }: Model) => `${providerID}/${id}`;

/**
 * OpenCode offers these to everybody, and lists them first. Some of them learn from what they are told. See
 * https://opencode.ai/docs/zen/#privacy.
 */
const isFreeTrial = ({ providerID, cost }: Model) => providerID === 'opencode' && cost?.input === 0;

const newestFirst = (one: Model, other: Model) =>
  (other.release_date ?? '').localeCompare(one.release_date ?? '');

function newestOwn(models: Model[]) {
  const [newest] = models.filter((model) => !isFreeTrial(model)).sort(newestFirst);
  return newest && idOf(newest);
}

/**
 * OpenCode ends at once when another one of its processes holds its database for too long, or is updating it.
 * So it is asked a second time. See https://github.com/anomalyco/opencode/issues/47566.
 */
async function ask(cli: Cli, ...args: string[]) {
  const command = { args: [...args, '--pure'] };
  const answer = await runToEnd(cli, command);
  return answer.succeeded ? answer : runToEnd(cli, command);
}

/** In the listing, each line "provider/model" is followed by an indented JSON record. */
async function listModels(cli: Cli): Promise<Model[]> {
  const { stdout, succeeded } = await ask(cli, 'models', '--verbose');
  if (!succeeded) throw new Error('OpenCode could not list its models. Try again in a moment.');
  return (stdout.match(/^\{$.*?^\}$/gms) ?? []).map((record) => JSON.parse(record));
}

/**
 * The model that the person has named in OpenCode's settings, or else the one that they last picked in its
 * own terminal. See https://opencode.ai/docs/models/#loading-models.
 */
async function chosenModel(cli: Cli): Promise<string | undefined> {
  const { stdout } = await ask(cli, 'debug', 'config');
  const { model } = fieldsOf(safeJson(stdout));
  if (typeof model === 'string') return model;
  const folder = cli.env.XDG_STATE_HOME || join(homedir(), '.local/state');
  const { recent } = fieldsOf(readJsonFile(join(folder, 'opencode/model.json')));
  const { providerID, modelID } = fieldsOf(listOf(recent)[0]);
  return providerID && modelID ? `${providerID}/${modelID}` : undefined;
}
