import { expect, it, vi } from 'vitest';
import { readChatDraft, writeChatDraft } from '../chat-drafts.ts';
import { storedSession } from '../sessions/test-sessions.ts';
import { addStagedFiles, readStagedFiles } from '../staged-files.ts';
import { CLI, HOSTED, PHOTO, settle, setUp } from './test-controller.ts';

it('keeps a file where it is attached, also in a chat whose clearing had failed', async () => {
  const { enter, now, stores } = setUp();
  await stores.cloud.save('a', storedSession('old', { modelKey: HOSTED }));
  enter();
  await now().handleSelectSession('old');
  stores.cloud.delete = () => Promise.reject(new Error('Offline'));
  await now().handleClearConversation();
  expect(now().activeSessionId).not.toBe('old');
  await now().handleSelectSession('old');
  addStagedFiles('old', [PHOTO]);
  expect(readStagedFiles('old').images).toHaveLength(1);
});

it('takes what is typed while a chat opens into that chat', async () => {
  const { enter, now, stores } = setUp();
  await stores.cloud.save('a', storedSession('old', { modelKey: HOSTED }));
  enter();
  await settle();
  const { activeSessionId: left } = now();
  writeChatDraft(left, 'Sold the car');
  const opening = now().handleSelectSession('old');
  writeChatDraft(left, 'Sold the car What did I pay');
  void now().handleSelectSession('old'); // pressed again, since it takes a while
  await opening;
  writeChatDraft('old', `${readChatDraft('old')} for it?`);
  expect([readChatDraft(left), readChatDraft('old')]).toEqual(['Sold the car', 'What did I pay for it?']);
});

it('deletes a chat that was left only after its last write', async () => {
  const { enter, submit, now, local, stores } = setUp(CLI);
  const slow = Promise.withResolvers<void>();
  const { save } = stores.local;
  stores.local.save = (...write) => slow.promise.then(() => save(...write));
  enter();
  submit('One');
  local.setState({ status: 'idle' });
  const { activeSessionId: id } = now();
  now().handleNewSession();
  void now().handleDeleteSession(id);
  await settle();
  slow.resolve();
  await settle();
  expect(await stores.local.list('a')).toEqual([]);
});

it('lists on what a source holds that is out of reach, until it is deleted', async () => {
  const { enter, submit, pick, now, local, cloud, stores } = setUp(CLI);
  await stores.cloud.save('a', storedSession('hosted', { modelKey: HOSTED }));
  enter();
  await settle();
  stores.cloud.list = () => Promise.reject(new Error('Offline'));
  submit('One');
  local.setState({ status: 'idle' });
  await settle();
  const listed = () => now().sessions.map(({ id }) => id);
  expect(listed()).toEqual([now().activeSessionId, 'hosted']);
  await now().handleDeleteSession('hosted');
  expect(listed()).toEqual([now().activeSessionId]);

  now().handleNewSession();
  pick(HOSTED);
  submit('Two');
  cloud.setState({ status: 'idle' });
  await settle();
  now().handleNewSession();
  expect(now().sessions.map(({ title }) => title)).toEqual(['Two', 'One']);
});

it('keeps the run and the queue when the open chat is picked from the list', async () => {
  const { enter, submit, now, stores } = setUp();
  enter();
  await stores.cloud.save('a', storedSession(now().activeSessionId, { modelKey: HOSTED }));
  submit('One', 'Two');
  await now().handleSelectSession(now().activeSessionId);
  expect(now()).toMatchObject({ backend: { status: 'submitted' }, queuedMessages: [{ text: 'Two' }] });
});

/** What a chat is left for. The tests begin in the workspace 'first' of the person 'a'. */
const DESTINATIONS: [string, (chat: ReturnType<typeof setUp>) => unknown][] = [
  ['another chat', ({ now }) => now().handleSelectSession('other')],
  ['another organization', ({ enter }) => enter('a', 'second')],
  ['a sign-in', ({ stop }) => stop()],
];

it.each(DESTINATIONS)(
  'leaves queued turns in the composer of the chat that is left for %s',
  async (_, leave) => {
    const chat = setUp();
    const { enter, submit, now, stores } = chat;
    enter('a', 'first');
    await stores.cloud.save('a', storedSession('other', { modelKey: HOSTED }));
    const { activeSessionId } = now();
    submit('One', 'Two');
    now().handleSubmit('Three', [PHOTO]);
    await leave(chat);
    expect([readChatDraft(activeSessionId), now().queuedMessages]).toEqual(['Two\nThree', []]);
    expect(readStagedFiles(activeSessionId).images).toMatchObject([{ filename: 'flat.png' }]);
  },
);

it.each<(typeof DESTINATIONS)[number]>([
  ...DESTINATIONS,
  ['a new chat', ({ now }) => now().handleNewSession()],
])(
  'keeps a message that has not arrived from a chat whose run went on out of sight, after %s',
  async (destination, leave) => {
    const chat = setUp();
    const { enter, submit, now, cloud, stores } = chat;
    const left = `left for ${destination}`;
    for (const id of [left, 'other']) await stores.cloud.save('a', storedSession(id));
    await stores.local.save('a', storedSession('on a CLI', { modelKey: CLI }));
    enter('a', 'first');
    await now().handleSelectSession(left);
    submit('One');
    const turn = { id: cloud.getState().messages.at(-1)?.id ?? '', text: 'One', files: [] };
    const isShown = () => cloud.getState().messages.some(({ id }) => id === turn.id);
    cloud.setState({ unconfirmedTurns: () => (isShown() ? [turn] : []) });
    await now().handleSelectSession('on a CLI');
    await leave(chat);
    expect(readChatDraft(left)).toBe('One');
  },
);

it.each(DESTINATIONS)(
  'has what was written in a chat that was never stored in the next one, after %s',
  async (_, leave) => {
    const chat = setUp();
    await chat.stores.cloud.save('a', storedSession('other'));
    chat.enter('a', 'first');
    writeChatDraft(chat.now().activeSessionId, 'Half a sentence');
    await leave(chat);

    const back = setUp();
    back.enter('a', 'first');
    back.now().handleNewSession();
    expect(readChatDraft(back.now().activeSessionId)).toBe('Half a sentence');
  },
);

it('opens the last conversation with the first list, without another word from any source', async () => {
  const { enter, now, stores, pointer } = setUp();
  await stores.cloud.save('a', storedSession('last', { modelKey: HOSTED }));
  pointer.writeActiveSessionId('a', 'last');
  enter();
  await settle();
  expect(now()).toMatchObject({ activeSessionId: 'last', viewMessages: { length: 2 } });
});

it.each([
  ['nothing', 'last'],
  ['a turn', 'minted'],
  ['a pick', 'minted'],
])('restores from a source that comes late, after %s', async (meanwhile, expected) => {
  const { enter, submit, pick, now, stores, pointer, sources } = setUp();
  const { list } = stores.local;
  await stores.local.save('a', storedSession('last', { modelKey: CLI }));
  pointer.writeActiveSessionId('a', 'last');
  stores.local.list = () => Promise.reject(new Error('Starting'));
  enter();
  await settle();
  expect(pointer.readActiveSessionId('a')).toBe('last');
  const id = expected === 'last' ? 'last' : now().activeSessionId;
  if (meanwhile === 'a turn') submit('One');
  if (meanwhile === 'a pick') pick('platform::picked');
  stores.local.list = list;
  sources.publish();
  await settle();
  expect([now().activeSessionId, pointer.readActiveSessionId('a')]).toEqual([id, id]);
  if (meanwhile === 'a pick') expect(now().modelKey).toBe('platform::picked');
});

it('leaves a draft in its new chat if another is opened while the last one is out of reach', async () => {
  const { enter, now, stores, pointer } = setUp();
  await stores.cloud.save('a', storedSession('other'));
  pointer.writeActiveSessionId('a', 'last');
  stores.local.list = () => Promise.reject(new Error('Starting'));
  enter('a', 'third');
  const { activeSessionId: left } = now();
  writeChatDraft(left, 'Half a sentence');
  await now().handleSelectSession('other');
  expect([readChatDraft(left), readChatDraft('other')]).toEqual(['Half a sentence', '']);
});

it('soon has the conversations of a service that was away for an hour, and opens the last one', async () => {
  const { enter, now, stores, pointer } = setUp();
  const { list } = stores.cloud;
  await stores.cloud.save('a', storedSession('last', { modelKey: HOSTED }));
  pointer.writeActiveSessionId('a', 'last');
  stores.cloud.list = () => Promise.reject(new Error('Offline'));
  enter();
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect(now().sessions).toEqual([]);
  stores.cloud.list = list;
  await vi.advanceTimersByTimeAsync(60_000);
  expect([now().activeSessionId, now().sessions.length]).toEqual(['last', 1]);
});

it.each<[string, (chat: ReturnType<typeof setUp>) => unknown]>([
  ['another is opened', ({ now }) => now().handleSelectSession('quick')],
  ['a turn is sent', ({ submit }) => submit('One')],
  ['it is deleted', ({ now }) => now().handleDeleteSession('slow')],
  ['the organization is switched', ({ enter }) => enter('a', 'second')],
  ['the person signs out', ({ stop }) => stop()],
])('drops an opening whose read lands after %s', async (_, meanwhile) => {
  const chat = setUp();
  const read = Promise.withResolvers<void>();
  chat.stores.cloud.read = async (_namespace, id) => {
    if (id === 'slow') await read.promise;
    return storedSession(id);
  };
  chat.enter('a', 'first');
  void chat.now().handleSelectSession('slow');
  void meanwhile(chat);
  // A delete waits for a moment to learn which pictures the chat has.
  await vi.advanceTimersByTimeAsync(3000);
  read.resolve();
  await settle();
  expect(chat.now().activeSessionId).not.toBe('slow');
});

it.each(['handleClearConversation', 'handleDeleteSession'] as const)(
  'opens what was pressed also when %s has emptied the screen meanwhile',
  async (empty) => {
    const { enter, now, stores } = setUp();
    const read = Promise.withResolvers<void>();
    stores.cloud.read = async (_namespace, id) => {
      if (id === 'slow') await read.promise;
      return storedSession(id);
    };
    enter();
    await now().handleSelectSession('open');
    void now().handleSelectSession('slow');
    void now()[empty]('open');
    await settle();
    read.resolve();
    await settle();
    expect(now()).toMatchObject({ activeSessionId: 'slow', viewMessages: { length: 2 } });
  },
);

it('has what is sent while a chat is being cleared in the next new one, if another is opened meanwhile', async () => {
  const { enter, submit, now, stores } = setUp();
  for (const id of ['open', 'other']) await stores.cloud.save('a', storedSession(id, { modelKey: HOSTED }));
  enter();
  await settle();
  await now().handleSelectSession('open');
  const deleted = Promise.withResolvers<void>();
  stores.cloud.delete = () => deleted.promise;
  void now().handleClearConversation();
  submit('One');
  await now().handleSelectSession('other');
  deleted.resolve();
  await settle();
  now().handleNewSession();
  expect(readChatDraft(now().activeSessionId)).toBe('One');
});

it.each([
  [['a/-', '/-', 'a/-'], 'kept'],
  [['a/-', 'a/x', 'a/-', 'a/x'], 'kept'],
  [['a/x', '/x', 'b/x'], 'let go'],
  [['a/x', 'a/-', 'a/y'], 'stopped'],
])('through the workspaces %j a running turn is %s', ([first = '', ...later], fate) => {
  const { enter, submit, now, local } = setUp(CLI);
  enter(...first.split('/'));
  submit('One', 'Two');
  for (const workspace of later) enter(...workspace.split('/'));
  const left = fate === 'kept' ? 1 : 0;
  expect([now().viewMessages.length, now().queuedMessages.length]).toEqual([left, left]);
  expect(local.log.includes('stop')).toBe(fate === 'stopped');
});

it('stores the whole of a local turn that another organization has stopped, where it was begun', async () => {
  const { enter, submit, now, local, stores } = setUp(CLI);
  enter('a', 'x');
  submit('One');
  const { activeSessionId } = now();
  local.stream({ kind: 'text', text: 'Half' });
  await settle();
  local.stream({ kind: 'text', text: 'Half an answer' });
  enter('b', 'y');
  await settle();
  expect((await stores.local.read('a', activeSessionId))?.messages[1]).toEqual({
    id: 'live',
    role: 'assistant',
    parts: [{ kind: 'text', text: 'Half an answer' }],
  });
  expect(await stores.local.list('b')).toEqual([]);
});
