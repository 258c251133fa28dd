import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import type { StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import type { LocalChatFrame, LocalChatRequest } from '@orvelle/runner-protocol/local-api.ts';
import { expect, it, onTestFinished, vi } from 'vitest';
import { filePart } from '../attachments/file-parts.ts';
import { CliSignedOutError, LocalDriveRequestError } from '../errors/local-drive-errors.ts';
import { createLocalLane, type LocalLaneHost } from './local-lane.ts';

const ROUTE = {
  namespace: 'nora',
  sessionId: 'chat',
  modelKey: 'codex@local@fast',
  reasoningEffort: 'default',
  contextWindow: 1000,
};

const settle = () => new Promise((resolve) => setTimeout(resolve));

/** A lane over a runtime whose streams the test writes. */
function openLane() {
  const turns: { request: LocalChatRequest; signal: AbortSignal; out: ReadableStreamDefaultController }[] =
    [];
  const client = {
    chat: (request, signal) =>
      new ReadableStream<LocalChatFrame>({ start: (out) => void turns.push({ request, signal, out }) }),
    cancel: vi.fn(async (_runId: string) => {}),
    answerQuestion: vi.fn(async () => {}),
    readChat: vi.fn(async (_namespace: string, _id: string): Promise<StoredChatSession | null> => null),
  } satisfies LocalLaneHost['client'];
  const appTools = vi.fn(async (_fresh: boolean) => ({ name: 'orvelle', url: 'http://127.0.0.1/x' }));
  const onSignedOut = vi.fn();
  const store = createLocalLane({
    client,
    appTools,
    ensureRuntime: async () => {},
    onSignedOut,
  });
  store.setRoute(ROUTE);
  const lane = store.getState;
  return {
    ...client,
    store,
    lane,
    turns,
    appTools,
    onSignedOut,
    parts: () => lane().messages.at(-1)?.parts,
    async send(...turn: Parameters<ReturnType<typeof lane>['send']>) {
      lane().send(...turn);
      expect(lane().status).toBe('submitted');
      await settle();
    },
    async emit(index: number, ...events: unknown[]) {
      for (const event of events)
        turns[index]?.out.enqueue({ type: 'run.event', runId: `run${index}`, event });
      await settle();
    },
    async fail(index: number, error: Error) {
      turns[index]?.out.error(error);
      await settle();
    },
  };
}

const delta = (text: string) => ({ type: 'delta', text });
const tool = (status: string, detail?: string) => ({ type: 'tool', name: 'x', status, detail });
const asking = (...questions: string[]) => ({
  type: 'question-request',
  requestId: 'q',
  questions: questions.map((question) => ({ question })),
});
const card = (index: number) => ({ runId: 'ignored', toolCallId: `q#${index}` });

it('draws a run in the order of its events, and asks for fresh tools once for a conversation', async () => {
  const { lane, send, emit, parts, turns, appTools } = openLane();
  await send('Hello');
  await emit(0, delta('a'), delta('b'), tool('started', 'one'), tool('started'), tool('running'), delta('c'));
  await emit(0, tool('failed', 'no'), { type: 'done', usage: { contextTokens: 40 } });
  expect(parts()).toEqual([
    { kind: 'text', text: 'ab' },
    { kind: 'tool', name: 'x', status: 'done', detail: 'one (interrupted)' },
    { kind: 'tool', name: 'x', status: 'error', detail: 'no' },
    { kind: 'text', text: 'c' },
  ]);
  expect(lane()).toMatchObject({ status: 'idle', contextUsage: { tokens: 40, source: 'reported' } });
  expect(lane().messages.at(-1)).not.toHaveProperty('unfinished');
  expect(turns[0]?.request).toMatchObject({ cli: 'codex', modelId: 'fast', mcpServers: { orvelle: {} } });
  expect(turns[0]?.request).not.toHaveProperty('effort');

  await send('Again');
  lane().clear();
  await send('Anew');
  expect(appTools.mock.calls).toEqual([[true], [false], [true]]);
});

it('takes back what the model says anew, and says that it is asked again', async () => {
  const { lane, send, emit, parts } = openLane();
  const retry = (delta: number, reasoning = 0) => ({ type: 'retry', withdrawn: { delta, reasoning } });
  await send('Hello');
  await emit(0, { type: 'reasoning', text: 'Hmm' }, delta('Your '), delta('savings'), retry(12, 3));
  expect(lane().messages.at(-1)).toMatchObject({ parts: [], retrying: true });
  await emit(0, delta('Kept. '), tool('started'), tool('completed'), delta('€1'), retry(2), delta('€145'));
  expect(lane().messages.at(-1)).not.toHaveProperty('retrying');
  expect(parts()).toMatchObject([{ text: 'Kept. ' }, { kind: 'tool' }, { text: '€145' }]);

  await emit(0, retry(99));
  lane().stop();
  expect(parts()).toHaveLength(2);
});

it('sends and shows every file, whatever its kind', async () => {
  const { lane, send, parts, turns } = openLane();
  const sheet = filePart('application/vnd.ms-excel', 'data:application/vnd.ms-excel;base64,AAAA', 'bank.xls');
  const sending = send('', [sheet, filePart('image/png', 'data:image/png;base64,AAAA')]);
  expect(lane().unconfirmedTurns?.()[0]?.files).toHaveLength(2);
  await sending;
  expect(lane().unconfirmedTurns?.()).toEqual([]);
  expect(parts()).toMatchObject([{ kind: 'image' }, { kind: 'pdf', name: 'bank.xls', byteSize: 3 }]);
  expect(turns[0]?.request).toMatchObject({
    images: [{ mediaType: 'image/png' }],
    documents: [{ dataUrl: sheet.url, mediaType: sheet.mediaType, name: 'bank.xls' }],
  });
});

it.each(['stop', 'failure', 'error event'])('leaves nothing running or asking after a %s', async (end) => {
  const { lane, send, emit, fail, parts, answerQuestion } = openLane();
  await send('Hello');
  await emit(0, tool('started'), asking('Which?'));
  if (end === 'stop') lane().stop();
  else if (end === 'failure') await fail(0, new Error('lost'));
  else await emit(0, { type: 'error', message: 'lost' });
  lane().answerQuestion?.({ ...card(0), answer: 'late' });
  expect(parts()).toMatchObject([{ status: 'done', detail: 'interrupted' }, { skipped: true }]);
  expect(lane().messages.at(-1)?.unfinished).toBe(true);
  expect([lane().status, lane().lastError?.message]).toEqual(
    end === 'stop' ? ['idle', undefined] : ['error', 'lost'],
  );
  expect(answerQuestion).not.toHaveBeenCalled();
});

it('cancels a stopped run as soon as its id is known, and lets one go on that is only released', async () => {
  const { lane, send, emit, parts, turns, cancel } = openLane();
  await send('First');
  lane().stop();
  await send('Second');
  await emit(1, delta('new'));
  await emit(0, delta('old'));
  expect(cancel.mock.calls).toEqual([['run0']]);
  expect([lane().status, parts()]).toEqual(['streaming', [{ kind: 'text', text: 'new' }]]);

  await send('Third');
  await emit(2, delta('on'));
  lane().reset?.();
  expect(cancel.mock.calls).toEqual([['run0'], ['run1']]);
  expect([turns[2]?.signal.aborted, lane().messages]).toEqual([true, []]);
});

it('answers a request once, in the order of settling, and says when the answer is lost', async () => {
  const { lane, send, emit, parts, answerQuestion } = openLane();
  answerQuestion.mockRejectedValue(new Error('unavailable'));
  await send('Hello');
  await emit(0, asking('A', 'B', 'C'));
  lane().answerQuestion?.({ ...card(2), answer: ['x', 'y'] });
  lane().skipQuestion?.(card(2));
  lane().skipQuestion?.(card(7));
  lane().skipQuestion?.(card(1));
  await emit(0, delta('more'));
  expect(parts()).toMatchObject([{ question: 'A' }, { skipped: true }, { answered: true }, { text: 'more' }]);
  expect(answerQuestion).not.toHaveBeenCalled();

  lane().answerQuestion?.({ ...card(0), answer: 'z' });
  await settle();
  const answers = [
    { question: 'C', answer: ['x', 'y'] },
    { question: 'A', answer: 'z' },
  ];
  expect(answerQuestion.mock.calls).toEqual([['run0', 'q', { decision: 'answer', answers }]]);
  expect([lane().status, lane().lastError?.message]).toEqual(['streaming', 'unavailable']);
});

it('sends a refused turn again once the holding run is cancelled, but never into another chat', async () => {
  const { lane, send, fail, turns, cancel } = openLane();
  const held = new LocalDriveRequestError('busy', 409, 'holder');
  await send('Hello');
  await fail(0, held);
  lane().resolveConflict?.('Hello again');
  await settle();
  expect(lane().messages[0]?.parts).toEqual([{ kind: 'text', text: 'Hello again' }]);
  expect(cancel.mock.calls).toEqual([['holder']]);
  expect(lane().messages.map(({ id }) => id)).toEqual([turns[1]?.request.userMessageId]);
  expect(turns[1]?.request.userMessageId).toBe(turns[0]?.request.userMessageId);

  await fail(1, held);
  lane().resolveConflict?.();
  lane().restore([
    { id: 'a', role: 'assistant', parts: [{ kind: 'question', runId: 'r', question: 'Old?' }] },
  ]);
  await settle();
  expect(turns).toHaveLength(2);
  expect(lane().messages).toMatchObject([{ parts: [{ skipped: true }] }]);
});

it('has a refused turn only once when it comes again from the queue', async () => {
  const { lane, send, emit, turns } = openLane();
  for (const index of [0, 1]) {
    await send('Hello', [], 'queued');
    await emit(index, { type: 'error', message: 'Your usage limit is reached.' });
  }
  expect(lane().messages.map(({ id }) => id)).toEqual(['queued']);
  expect(turns.map(({ request }) => request.userMessageId)).toEqual(['queued', 'queued']);
});

it('tells of a CLI whose login has expired, and of no other failure', async () => {
  const { lane, send, emit, onSignedOut } = openLane();
  await send('Hello');
  await emit(0, { type: 'error', message: 'Your usage limit is reached.' });
  expect(onSignedOut).not.toHaveBeenCalled();
  await send('Hello');
  await emit(1, { type: 'error', message: 'Sign in again.', isSignedOut: true });
  expect(onSignedOut).toHaveBeenCalledOnce();
  expect(lane().lastError).toBeInstanceOf(CliSignedOutError);
  expect(lane().contextUsage).toBeNull();
});

it('closes the card of a conversation that comes from the service, whose call nobody holds any more', () => {
  const { lane, parts } = openLane();
  const call = { toolCallId: 'c', runId: 'r' };
  lane().restore([
    {
      id: 'a',
      role: 'assistant',
      parts: [
        { kind: 'tool', name: 'wealth_record', status: 'running', toolCallId: 'c' },
        { kind: 'approval', ...call },
      ],
    },
  ]);
  expect(parts()).toMatchObject([{ status: 'error' }, { decision: 'cancelled' }]);
});

it.each([{ namespace: '' }, { modelKey: 'platform::x' }, { modelKey: null }])(
  'ignores a send under %j',
  (part) => {
    const { store, lane } = openLane();
    store.setRoute({ ...ROUTE, ...part });
    lane().send('Hello');
    expect(lane()).toMatchObject({ status: 'idle', messages: [] });
  },
);

it('takes what the runtime has stored of a turn that went on without the page', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const { lane, readChat } = openLane();
  const turn = (text: string, more = {}): ChatViewMessage[] => [
    { id: 'local-user-1', role: 'user', parts: [{ kind: 'text', text: 'How much?' }] },
    { id: 'local-run-1', role: 'assistant', parts: [{ kind: 'text', text }], ...more },
  ];
  const stores = (messages: ChatViewMessage[]) =>
    readChat.mockResolvedValue({ id: 'chat', title: '', updatedAt: 1, modelKey: null, messages });
  lane().restore(turn('€1', { interrupted: true }));
  stores(turn('€145', { interrupted: true }));
  await vi.advanceTimersByTimeAsync(1000);
  expect(lane().messages).toEqual(turn('€145', { interrupted: true }));

  const whole = turn('€145,300');
  stores(whole);
  await vi.runAllTimersAsync();
  expect(lane().messages).toEqual(whole);

  // The page was reloaded before the first word, and another question has been asked and answered since.
  const next = turn('€20').map((message) => ({ ...message, id: `${message.id}-next` }));
  lane().restore([...whole.slice(0, 1), ...next]);
  stores([...whole, ...next]);
  await vi.runAllTimersAsync();
  expect(lane().messages).toEqual([...whole, ...next]);

  // A conversation that is cleared stays empty, though it is stored until its delete has gone through.
  lane().restore(whole.slice(0, 1));
  lane().clear();
  await vi.runAllTimersAsync();
  expect(lane().messages).toEqual([]);
});
