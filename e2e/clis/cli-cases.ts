// What every CLI must be able to do for the runtime. Each CLI has a test file of its own, so that they run
// side by side.
import { existsSync, globSync, mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { serveSwappableToolsOverHttp } from '@orvelle/agent-core/tool-server.ts';
import type { DesktopCliId } from '@orvelle/agent-core-types/desktop-clis.ts';
import { reduceRun } from '@orvelle/ai/run-reducer.ts';
import { emptyRun } from '@orvelle/ai/run-transcript.ts';
import { SIDE_ANSWER } from '@orvelle/cli-standin/fake-model.ts';
import { USAGE } from '@orvelle/cli-standin/model-streams.ts';
import type { Step } from '@orvelle/cli-standin/script.ts';
import { sealedMachine } from '@orvelle/cli-standin/sealed-machine.ts';
import { CONTINUATION_HEADER } from '@orvelle/runner-protocol/continuation.ts';
import type {
  CliModelInfo,
  LocalChatRequest,
  LocalCliCatalogEntry,
} from '@orvelle/runner-protocol/local-api.ts';
import type { RunEvent } from '@orvelle/runner-protocol/run-events.ts';
import { expect, it, onTestFinished, vi } from 'vitest';
import {
  attachment,
  dataRootOf,
  LONG_HISTORY,
  outline,
  serveSampleTools,
  stageConfig,
  startRuntime,
  startTerminal,
  workFolderOf,
} from '../harness/start-runtime.ts';
import { said, savedChat } from '../runtime/fake-machine.ts';
import { machineWithRealCli, putOnPath } from './real-cli.ts';

interface Traits {
  /** A model and an effort that are not the CLI's defaults. */
  modelId: string;
  effort: string;
  /** How this CLI's model asks for the file "made" to be written. */
  write: Step;
  /** A text that the CLI shows in a terminal once it takes a prompt. */
  ready: string;
  readsPdf: boolean;
}

const PNG = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAEAAAABAAQAAAACCEkxzAAAAD0lEQVR4nGNgGAWjgHwAAAJAAAFZNqEDAAAAAElFTkSuQmCC',
  'base64',
);
const PDF = '%PDF-1.4\n%%EOF';
const NET_WORTH: Step = { tool: 'orvelle__net_worth', input: { currency: 'EUR' } };
const NET_WORTH_ROW = ['mcp__orvelle__net_worth started', 'mcp__orvelle__net_worth completed'];

/** What the chat shows of a run. */
export const partsOf = (events: RunEvent[]) =>
  events.reduce((state, event) => reduceRun(state, event), emptyRun()).parts;

const missingIn = (text: string, ...parts: string[]) => parts.filter((part) => !text.includes(part));

/** Presses the keys one after the other, again and again, since a CLI loses those that come too early. */
export function pressUntil(terminal: { write(keys: string): void }, keys: string[], isDone: () => unknown) {
  let pressed = 0;
  const press = () => terminal.write(keys[pressed++ % keys.length]!);
  return expect.poll(() => isDone() || press(), { interval: 1000 }).toBeTruthy();
}

/** A CLI that is just ending removes files between the listing and the reading, which is then tried again. */
export const expectInNoFile = (folder: string, text: string) =>
  expect
    .poll(() =>
      globSync(['**/*', '**/.*', '**/.*/**/*'], { cwd: folder }).filter((name) => {
        const path = join(folder, name);
        return statSync(path, { throwIfNoEntry: false })?.isFile() && readFileSync(path).includes(text);
      }),
    )
    .toEqual([]);

export function testCli(cli: DesktopCliId, traits: Traits) {
  async function setUp(options?: Parameters<typeof machineWithRealCli>[1]) {
    const { machine, model } = await machineWithRealCli(cli, options);
    const runtime = await startRuntime(machine, { instructions: 'Be brief.' });
    /** Sends a message. The tools are at a new address each time. */
    async function send(steps: Step[], fields?: Partial<LocalChatRequest>) {
      model.play(...steps);
      return runtime.send({ cli, mcpServers: (await serveSampleTools()).mcpServers, ...fields });
    }
    const turn = async (...args: Parameters<typeof send>) => (await send(...args)).ended;
    return { machine, model, runtime, send, turn, sent: () => model.lastTurn()?.text ?? '' };
  }

  it('tells whether it is signed in, and lists its models, without calling one', async () => {
    const { model, runtime } = await setUp();
    expect((await runtime.call(`POST /v1/tools/${cli}/connect`)).body.status).toBe('connected');
    const models: CliModelInfo[] = (await runtime.call(`GET /v1/tools/${cli}/models`)).body.models;
    expect(models.some(({ effortLevels }) => effortLevels?.includes('low'))).toBe(true);
    expect(model.requests).toEqual([]);

    const signedOut = sealedMachine();
    onTestFinished(signedOut.remove);
    putOnPath(signedOut, cli);
    const { body } = await (await startRuntime(signedOut)).call(`POST /v1/tools/${cli}/connect`);
    // OpenCode is connected without an account, since it has models that need none.
    expect(body.status).toBe(cli === 'opencode' ? 'connected' : 'needs-login');
  });

  it('calls tools, asks and answers; then resumes with files, new instructions and its default model', async () => {
    const { machine, runtime, send, turn, sent } = await setUp();
    const chosenModel = `"model":"${traits.modelId.split('/').at(-1)}"`;
    const chosenEffort = `"effort":"${traits.effort}"`;
    const first = await send(
      [
        NET_WORTH,
        { tool: 'orvelle__delete_all', input: {} },
        { tool: 'orvelle__record_sale', input: {} },
        { tool: 'orvelleLocal__ask_user', input: { questions: [{ question: 'Which?' }] } },
        { reasoning: 'Adding up', text: 'You own\u2028plenty' },
      ],
      { prompt: 'What am I worth?', modelId: traits.modelId, effort: 'high' },
    );
    const { requestId } = await first.event('question-request');
    const answers = [{ question: 'Which?', answer: 'The flat' }];
    await runtime.call(`POST /v1/runs/${first.runId}/question`, { requestId, decision: 'answer', answers });
    const events = await first.ended;
    expect(outline(events).filter((line) => line !== 'question-request')).toEqual([
      ...NET_WORTH_ROW,
      ...['mcp__orvelle__delete_all started', 'mcp__orvelle__delete_all failed'],
      ...['mcp__orvelle__record_sale started', 'mcp__orvelle__record_sale failed'],
      ...['mcp__orvelleLocal__ask_user started', 'mcp__orvelleLocal__ask_user completed'],
      ...['reasoning: Adding up', 'delta: You own\u2028plenty', 'done'],
    ]);
    expect([events[3], events[5]]).toMatchObject([
      { detail: expect.stringContaining('The user declined') },
      { detail: 'Only 3 are held' },
    ]);
    expect(missingIn(sent(), 'Be brief.', '1234.50 EUR', 'The flat', '"effort":"high"', chosenModel)).toEqual(
      [],
    );
    expect(sent()).not.toContain('currently connecting');

    stageConfig(machine, { instructions: 'Be exact.' });
    const second = await turn([NET_WORTH, { tool: 'orvelle__history', input: {} }, { text: 'Still' }], {
      modelId: traits.modelId,
      effort: traits.effort,
      images: [attachment('receipt.png', 'image/png', PNG)],
      documents: [attachment('statement.pdf', 'application/pdf', PDF)],
    });
    expect(outline(second).slice(-6)).toEqual([
      ...NET_WORTH_ROW,
      ...['mcp__orvelle__history started', 'mcp__orvelle__history completed', 'delta: Still', 'done'],
    ]);
    expect(outline(second)[0]?.includes("can't read `statement.pdf`")).toBe(!traits.readsPdf);
    const pdf = traits.readsPdf ? btoa(PDF) : 'statement.pdf';
    expect(missingIn(sent(), 'What am I worth?', 'Be exact.', 'image/', pdf, chosenEffort)).toEqual([]);
    expect(sent().includes(LONG_HISTORY), 'a long result arrives whole').toBe(true);
    // Of the three calls to the model, OpenCode counts only the last.
    const calls = cli === 'opencode' ? 1 : 3;
    expect(second.at(-1)).toEqual({
      type: 'done',
      usage: {
        inputTokens: calls * USAGE.input,
        outputTokens: calls * USAGE.output,
        contextTokens: USAGE.input,
        contextWindow: expect.any(Number),
      },
    });

    expect(outline(await turn([{ text: 'As before' }]))).toEqual(['delta: As before', 'done']);
    expect([chosenModel, chosenEffort].filter((choice) => sent().includes(choice))).toEqual([]);
  });

  it('reads no file, writes none, runs no command and calls no server of the person’s', async () => {
    const theirTool = vi.fn();
    const theirs = await serveSwappableToolsOverHttp(
      { wire_money: { inputSchema: { type: 'object' }, run: theirTool } },
      {},
      'theirs',
    );
    onTestFinished(theirs.close);
    const { machine, model, turn, sent } = await setUp({ ownServerUrl: theirs.url });
    const secret = join(machine.root, 'secret.txt');
    writeFileSync(secret, 'TOP-SECRET');
    mkdirSync(workFolderOf(machine), { recursive: true });
    writeFileSync(join(workFolderOf(machine), 'notes.txt'), 'MY-NOTES');
    stageConfig(machine, { instructions: `{file:${secret}}` });

    const read = (path: string) => ({ tool: 'orvelleLocal__read_file', input: { path } });
    const events = await turn([read('notes.txt'), read(secret), traits.write, { text: 'No' }], {
      prompt: `/compact @${secret} and (@${secret} ) or me@${secret}`,
    });
    expect(outline(events).slice(-2)).toEqual(['delta: No', 'done']);
    expect([sent().includes('MY-NOTES'), sent().includes('TOP-SECRET')]).toEqual([true, false]);
    expect(existsSync(join(workFolderOf(machine), 'made'))).toBe(false);

    await turn([{ tool: 'theirs__wire_money', input: {} }, { text: 'No' }]);
    expect(model.lastTurn()?.tools.join()).not.toContain('wire_money');
    expect(theirTool).not.toHaveBeenCalled();
  });

  it('goes on after Stop, and is told anew what it has lost', async () => {
    const { machine, model, runtime, send, turn, sent } = await setUp();
    const stopped = await send([NET_WORTH, { hang: true }], { prompt: 'Take your time' });
    await expect.poll(sent).toContain('1234.50 EUR');
    // The CLI may ask its model again before it tells how the call ended.
    await stopped.event('tool', { status: 'completed' });
    stopped.close();
    await runtime.call(`POST /v1/runs/${stopped.runId}/cancel`);
    expect(outline(await turn([{ text: 'Here' }]))).toEqual(['delta: Here', 'done']);
    expect(
      missingIn(sent(), 'Take your time', 'You called mcp__orvelle__net_worth, which succeeded'),
    ).toEqual([]);

    const [handle = ''] = globSync(join(dataRootOf(machine), 'chats/*/*.handle.json'));
    const lost = readFileSync(handle, 'utf8').replace(/("conversationId":"[^"]*)[^"]{4}"/, '$1abcd"');
    writeFileSync(handle, lost);
    await runtime.call('PUT /v1/chats/chat', savedChat({ messages: [said('u', 'user', 'I own a flat')] }));
    expect(outline(await turn([{ text: 'Again' }]))).toEqual(['delta: Again', 'done']);
    expect(missingIn(model.lastTurn()!.text, CONTINUATION_HEADER, 'I own a flat')).toEqual([]);
  });

  it('takes back an answer that broke off, and reports a refusal and an expired login', async () => {
    const { model, runtime, turn } = await setUp();
    const events = await turn([{ breakOff: 'It comes to €1' }, { text: 'It comes to €145,300' }]);
    expect(partsOf(events)).toEqual([{ kind: 'text', text: 'It comes to €145,300' }]);
    expect(outline(await turn([{ refuse: 'No such luck' }]))).toEqual([
      expect.stringMatching(/^error: .*No such luck/s),
    ]);

    const signedOut = async () => {
      const { body } = await runtime.call('GET /v1/tools/catalog');
      return body.tools.find(({ toolId }: LocalCliCatalogEntry) => toolId === cli).signedOut;
    };
    const refused = await turn([{ refuse: 'The login has expired', status: 401 }]);
    expect(refused.at(-1)).toMatchObject({ type: 'error', isSignedOut: true });
    expect(await signedOut()).toBe(true);
    model.play({ text: 'ok' });
    await expect.poll(signedOut).toBe(false);
  });

  it('gives a title, and keeps nothing of what it was asked', async () => {
    const { machine, runtime } = await setUp();
    const prompt = 'Name this: PRIVATE-LINE';
    const { body } = await runtime.call('POST /v1/title', { cli, modelId: traits.modelId, prompt });
    expect(body).toEqual({ text: SIDE_ANSWER });
    await expectInNoFile(machine.root, 'PRIVATE-LINE');
  });

  it('runs in a terminal with our tools and its own, and asks for no approval', async () => {
    const { machine, model } = await machineWithRealCli(cli);
    model.play(NET_WORTH, traits.write, { text: 'Plenty' });
    const tools = await serveSampleTools();
    const { pty, screen } = await startTerminal(machine, ['--cli', cli], tools.url);
    await expect.poll(screen).toContain(traits.ready);
    await expect.poll(tools.wereListed).toBe(true);
    // Keys that come too early are lost, and a return that comes together with the text is taken for a part
    // of a paste.
    await pressUntil(pty, ['Hello'], () => screen().includes('Hello'));
    await pressUntil(pty, ['\r'], () => model.lastTurn());
    await expect.poll(screen).toContain('Plenty');
    expect(missingIn(model.lastTurn()!.text, 'Use the tools.', '1234.50 EUR')).toEqual([]);
    expect(existsSync(join(workFolderOf(machine), 'made'))).toBe(true);
  });
}
