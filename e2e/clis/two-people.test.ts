import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { DesktopCliId } from '@orvelle/agent-core-types/desktop-clis.ts';
import type { SealedMachine } from '@orvelle/cli-standin/sealed-machine.ts';
import type { StagedAppConfig } from '@orvelle/runner-protocol/local-api.ts';
import { expect, it } from 'vitest';
import {
  dataRootOf,
  outline,
  serveSampleTools,
  stageConfig,
  startRuntime,
  startTerminal,
} from '../harness/start-runtime.ts';
import { expectInNoFile, pressUntil } from './cli-cases.ts';
import { machineWithRealCli } from './real-cli.ts';

const MAJA = { workOwner: 'maja', cliOwner: 'maja' };
const UP = '\x1b[A';
const CLEAR = '\x15';
const KEY_WAIT_MS = 2_000;

/** Signs Maja in as Nora is: the files of the account, and where they lie in a folder of one's own. */
function signMajaIn(machine: SealedMachine, cli: DesktopCliId) {
  for (const [path, own] of [
    ['.claude.json', 'claude-code/.claude.json'],
    ['.claude/settings.json', 'claude-code/settings.json'],
    ['.codex/config.toml', 'codex/config.toml'],
  ] as const) {
    const source = join(machine.home, path);
    if (!own.startsWith(cli) || !existsSync(source)) continue;
    const target = join(dataRootOf(machine), 'people/maja', own);
    mkdirSync(dirname(target), { recursive: true });
    writeFileSync(target, readFileSync(source, 'utf8').replaceAll('work/local/', 'work/local-maja/'));
  }
}

it.each<[DesktopCliId, ready: string, resume: string]>([
  ['claude-code', '❯', '/resume'],
  ['codex', 'GPT', '/resume'],
  ['grok', 'Grok', '/resume'],
  ['opencode', '1 MCP', '/sessions'],
])(
  '%s shows nobody what another person asked, and the same person what they did',
  async (cli, ready, resume) => {
    const { machine, model } = await machineWithRealCli(cli);
    signMajaIn(machine, cli);
    const runtime = await startRuntime(machine);
    async function ask(namespace: string, prompt: string) {
      model.play({ text: 'An answer' });
      const { mcpServers } = await serveSampleTools();
      const events = await runtime.turn({ cli, namespace, prompt, mcpServers });
      expect(outline(events)).toEqual(['delta: An answer', 'done']);
    }
    async function open(person?: Partial<StagedAppConfig>) {
      const tools = await serveSampleTools();
      const terminal = await startTerminal(machine, ['--cli', cli], tools.url, person);
      const { screen } = terminal;
      await expect.poll(screen).toContain(ready);
      await expect.poll(tools.wereListed).toBe(true);
      return terminal;
    }

    /** Keys that show what was asked before. */
    const lookBack = [UP, CLEAR, resume, '\r'];

    await ask('nora', 'NORAS-PAY in the chat');
    const noras = await open();
    model.play({ text: 'NORAS-ANSWER' });
    await pressUntil(noras.pty, ['NORAS-PAY'], () => noras.screen().includes('NORAS-PAY'));
    await pressUntil(noras.pty, ['\r'], () => noras.screen().includes('NORAS-ANSWER'));
    noras.pty.kill();
    await noras.exited; // a last request of this CLI would take the next answer

    stageConfig(machine, MAJA);
    await ask('maja', 'What was asked before?');
    expect(model.lastTurn()!.text).not.toContain('NORAS-');
    const majas = await open(MAJA);
    for (const keys of lookBack) {
      await sleep(KEY_WAIT_MS);
      majas.pty.write(keys);
    }
    await sleep(2 * KEY_WAIT_MS);
    majas.pty.kill();
    expect(majas.screen()).not.toContain('NORAS-');
    await expectInNoFile(join(dataRootOf(machine), 'people'), 'NORAS-');

    const again = await open();
    await pressUntil(again.pty, lookBack, () => again.screen().includes('NORAS-PAY'));
  },
);
