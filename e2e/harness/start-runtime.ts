import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { type IncomingMessage, request } from 'node:http';
import { join } from 'node:path';
import { text as readText } from 'node:stream/consumers';
import { setTimeout as sleep } from 'node:timers/promises';
import { stripVTControlCharacters } from 'node:util';
import { spawn as spawnPty } from '@lydell/node-pty';
import {
  buildRuntimeEnv,
  DRIVE_HOST,
  INTERPRETER_SWITCH,
  RUNTIME_ENV,
  type RuntimeReadyMessage,
} from '@orvelle/agent-core/runtime-launch.ts';
import { APP_CONFIG_NAME } from '@orvelle/agent-core/runtime-paths.ts';
import { serveSwappableToolsOverHttp } from '@orvelle/agent-core/tool-server.ts';
import type { SealedMachine } from '@orvelle/cli-standin/sealed-machine.ts';
import type { LocalChatRequest, StagedAppConfig } from '@orvelle/runner-protocol/local-api.ts';
import type { RunEvent } from '@orvelle/runner-protocol/run-events.ts';
import { hasFields } from '@orvelle/utils/helpers/records.ts';
import { safeJson } from '@orvelle/utils/helpers/safe-json.ts';
import { onTestFinished } from 'vitest';
import { composeLaunch } from '../../src/main/agents/terminals/compose-launch.ts';
import { until } from './attach.ts';

const RUNTIME_ENTRY = join(import.meta.dirname, '../../dist/main/daemon-entry.cjs');
const PRODUCT = { productId: 'agent', productName: 'Orvelle' };

export const dataRootOf = ({ root }: SealedMachine) => join(root, 'data/agent-runtime');
export const workFolderOf = (machine: SealedMachine) => join(dataRootOf(machine), 'work/local/agent');

export function stageConfig(machine: SealedMachine, config: Partial<StagedAppConfig> = {}) {
  const path = join(dataRootOf(machine), APP_CONFIG_NAME);
  mkdirSync(dataRootOf(machine), { recursive: true });
  writeFileSync(path, JSON.stringify({ ...PRODUCT, toolsNudge: 'Use the tools.', ...config }));
  return path;
}

export function forkRuntime(machine: SealedMachine) {
  const socketPath = join(machine.root, 'runtime.sock');
  const launch = { ...PRODUCT, appDataRoot: dataRootOf(machine), socketPath, nonce: 'n', version: '1.2.3' };
  return fork(RUNTIME_ENTRY, {
    env: { ...machine.env, [INTERPRETER_SWITCH]: '1', ...buildRuntimeEnv({ ...launch, background: false }) },
    execArgv: [],
    stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
  });
}

export type Runtime = Awaited<ReturnType<typeof startRuntime>>;

/** Starts the built runtime as the host does, but without the application. It ends with the test. */
export async function startRuntime(machine: SealedMachine, config?: Partial<StagedAppConfig>) {
  stageConfig(machine, config);
  const child = forkRuntime(machine);
  const exited = once(child, 'exit').then(([code]) => code);
  onTestFinished(() => (child.kill() ? exited : undefined));
  let log = '';
  child.stderr!.on('data', (text) => (log += text));
  const [{ token, socketPath }] = (await once(child, 'message')) as [RuntimeReadyMessage];
  child.disconnect();

  /** Calls the runtime. `route` is a method and a path, such as "GET /v1/health". */
  function open(route: string, body?: unknown, headers = {}) {
    const [method, path] = route.split(' ');
    const all = { host: DRIVE_HOST, authorization: `Bearer ${token}`, ...headers };
    return new Promise<IncomingMessage>((resolve, reject) =>
      request({ socketPath, method, path, headers: all, agent: false }, resolve)
        .on('error', reject)
        .end(JSON.stringify(body)),
    );
  }

  async function call(...args: Parameters<typeof open>) {
    const response = await open(...args);
    const text = await readText(response);
    // biome-ignore lint/suspicious/noExplicitAny: each test says what it expects
    return { status: response.statusCode, text, body: safeJson(text) as any };
  }

  let sent = 0;
  const chatBody = (fields: Partial<LocalChatRequest> = {}): LocalChatRequest => ({
    namespace: 'nora',
    sessionId: 'chat',
    cli: 'claude-code',
    prompt: 'Hello',
    userMessageId: `local-user-${++sent}`,
    assistantMessageId: `local-run-${sent}`,
    ...fields,
  });

  /** Sends a message, and returns once its run has started. */
  async function send(fields?: Partial<LocalChatRequest>) {
    const body = chatBody(fields);
    const response = await open('POST /v1/chat', body);
    if (response.statusCode !== 200) throw new Error(await readText(response));
    let text = '';
    response.setEncoding('utf8').on('data', (chunk) => (text += chunk));
    response.on('error', () => {});
    const frames = () =>
      text
        .split('\n')
        .slice(0, -1)
        .map((line) => JSON.parse(line));
    const events = (): RunEvent[] => frames().flatMap(({ event }) => event ?? []);
    const ended = new Promise<RunEvent[]>((resolve) => response.on('close', () => resolve(events())));
    const { runId } = await until('the run', () => frames().find(({ type }) => type === 'run.started'));
    return {
      body,
      runId: runId as string,
      ended,
      close: () => void response.destroy(),
      /** Waits for the first event of this type, and with these fields, for as long as the run goes on. */
      async event<Type extends RunEvent['type']>(type: Type, fields = {}) {
        for (;;) {
          const found = events().find((event) => hasFields(event, { type, ...fields }));
          if (found) return found as RunEvent & { type: Type };
          if (response.closed) throw new Error(`The run ended without "${type}": ${outline(events())}`);
          await sleep(20);
        }
      },
    };
  }

  const turn = async (fields?: Partial<LocalChatRequest>) => (await send(fields)).ended;
  return { child, exited, log: () => log, call, chatBody, send, turn };
}

/** Starts a CLI in a terminal as the host does. It ends with the test. */
export async function startTerminal(
  machine: SealedMachine,
  flags: string[],
  toolsUrl?: string,
  staged?: Partial<StagedAppConfig>,
) {
  const config = stageConfig(machine, staged);
  const tools = toolsUrl ? ['--app-tools-name', 'orvelle'] : [];
  const { program, args, env, cwd } = await composeLaunch(
    RUNTIME_ENTRY,
    ['terminal', '--local', '--app-config', config, ...flags, ...tools],
    {
      ...machine.env,
      [RUNTIME_ENV.appDataRoot]: dataRootOf(machine),
      [RUNTIME_ENV.appToolsUrl]: toolsUrl,
    },
    new AbortController().signal,
  );
  const pty = spawnPty(program, args, { cols: 120, rows: 30, cwd, env });
  let output = '';
  pty.onData((text) => (output += text));
  const exited = new Promise<number>((resolve) => pty.onExit(({ exitCode }) => resolve(exitCode)));
  onTestFinished(async () => {
    if (isRunning(pty.pid)) process.kill(-pty.pid, 'SIGKILL');
    await exited;
  });
  return { pty, exited, screen: () => stripVTControlCharacters(output) };
}

export const LONG_HISTORY = '1234.50;'.repeat(16_000);

/** Serves a few tools in place of the product's, at a new address each time. */
export async function serveSampleTools() {
  const inputSchema = { type: 'object', properties: { currency: { type: 'string' } } };
  let wereListed = false;
  const tool = (run: (args: Record<string, unknown>) => unknown) => ({
    get description() {
      wereListed = true;
      return 'A tool';
    },
    inputSchema,
    run,
  });
  const server = await serveSwappableToolsOverHttp({
    net_worth: tool(({ currency }) => `1234.50 ${currency}`),
    history: tool(() => LONG_HISTORY),
    record_sale: tool(() => ({ error: 'oversold', message: 'Only 3 are held' })),
    delete_all: tool(() => Promise.reject(new Error('The user declined'))),
  });
  onTestFinished(server.close);
  return {
    ...server,
    wereListed: () => wereListed,
    mcpServers: { orvelle: { type: 'http' as const, url: server.url } },
  };
}

/** Events in short, with the pieces of each text joined. */
export function outline(events: RunEvent[]) {
  const lines: string[] = [];
  for (const [index, event] of events.entries()) {
    if ('text' in event && events[index - 1]?.type === event.type) lines[lines.length - 1] += event.text;
    else if ('text' in event) lines.push(`${event.type}: ${event.text}`);
    else if (event.type === 'tool') lines.push(`${event.name} ${event.status}`);
    else lines.push(event.type === 'error' ? `error: ${event.message}` : event.type);
  }
  return lines;
}

export function isRunning(pid: number) {
  try {
    process.kill(pid, 0);
    // In a container, a dead process may stay listed as a zombie, since nobody collects its exit code.
    return process.platform !== 'linux' || !/\) Z /.test(readFileSync(`/proc/${pid}/stat`, 'utf8'));
  } catch {
    return false;
  }
}

export const attachment = (name: string, mediaType: string, content: string | Buffer) => ({
  name,
  mediaType,
  dataUrl: `data:${mediaType};base64,${Buffer.from(content).toString('base64')}`,
});
