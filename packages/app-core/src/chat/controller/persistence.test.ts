import { expect, it, vi } from 'vitest';
import { storedSession, textTurn } from '../sessions/test-sessions.ts';
import { CLI, HOSTED, settle, setUp } from './test-controller.ts';

it('stores a running turn at each step and not at each word, and never after its delete', async () => {
  const { enter, submit, now, local, stores } = setUp(CLI);
  const persistProgress = vi.fn(stores.local.save);
  stores.local.persistProgress = persistProgress;
  enter();
  submit('One');
  for (const text of ['A', 'AB', 'ABC']) {
    await settle();
    local.stream({ kind: 'tool', name: 'wealth_search', status: 'running' }, { kind: 'text', text });
  }
  await settle();
  expect(persistProgress).toHaveBeenCalledTimes(2);
  expect((await stores.local.list('a'))[0]?.messages[1]).toMatchObject({
    interrupted: true,
    parts: [{ status: 'done', detail: 'interrupted' }, { text: 'A' }],
  });
  local.stream();
  await now().handleDeleteSession(now().activeSessionId);
  await settle();
  expect(await stores.local.list('a')).toEqual([]);
});

it.each([
  ['ends', [['One', 'Whole']]],
  ['is deleted', []],
])('stores what it should of a turn that runs on behind a hosted chat and %s', async (fate, expected) => {
  const { enter, submit, now, local, stores } = setUp(CLI);
  await stores.cloud.save('a', storedSession('hosted', { modelKey: HOSTED }));
  stores.local.persistProgress = stores.local.save;
  enter();
  submit('One');
  const { activeSessionId: id } = now();
  await settle();
  await now().handleSelectSession('hosted');
  local.stream({ kind: 'text', text: 'Whole' });
  if (fate === 'ends') local.setState({ status: 'idle' });
  else await now().handleDeleteSession(id);
  await settle();
  expect([now().activeSessionId, now().localBackend.status]).toEqual(['hosted', 'idle']);
  expect(await stores.local.list('a')).toMatchObject(
    expected.map((texts) => ({ id, messages: texts.map((text) => ({ parts: [{ text }] })) })),
  );
});

it.each([
  [CLI, 'local'],
  [HOSTED, 'cloud'],
] as const)('comes back to a run on %s that went on out of sight, and does not end it', async (key, lane) => {
  const { enter, submit, now, stores, ...lanes } = setUp(key);
  const other = lane === 'local' ? 'cloud' : 'local';
  await stores[other].save('a', storedSession('other', { modelKey: lane === 'local' ? HOSTED : CLI }));
  enter();
  submit('One');
  const { activeSessionId: id } = now();
  await now().handleSelectSession('other');
  lanes[lane].stream({ kind: 'text', text: 'More' });
  await now().handleSelectSession(id);
  expect(now()).toMatchObject({ activeSessionId: id, modelKey: key, backend: { status: 'streaming' } });
  lanes[lane].stream({ kind: 'text', text: 'More to come' });
  lanes[lane].setState({ status: 'idle' });
  await settle();
  expect(now().viewMessages.at(-1)?.parts).toEqual([{ kind: 'text', text: 'More to come' }]);
  expect((await stores[lane].read('a', id))?.messages).toEqual(now().viewMessages);
});

it.each<[string, (chat: ReturnType<typeof setUp>) => unknown]>([
  ['a new chat', ({ now }) => now().handleNewSession()],
  ['another chat of its lane', ({ now }) => now().handleSelectSession('other')],
  [
    'a new chat, behind a hosted one',
    async ({ now }) => {
      await now().handleSelectSession('hosted');
      now().handleNewSession();
    },
  ],
  [
    'a hosted chat that moves to a CLI',
    async ({ now, pick }) => {
      await now().handleSelectSession('hosted');
      pick(CLI);
      await settle();
    },
  ],
])('keeps all that was on screen of a local turn that was ended by %s', async (_, leave) => {
  const chat = setUp(CLI);
  const { enter, submit, now, local, stores } = chat;
  await stores.local.save('a', storedSession('other', { modelKey: CLI }));
  await stores.cloud.save('a', storedSession('hosted', { modelKey: HOSTED }));
  stores.local.persistProgress = stores.local.save;
  enter();
  submit('One');
  const { activeSessionId: id } = now();
  local.stream({ kind: 'text', text: 'Half' });
  await settle();
  local.stream({ kind: 'text', text: 'Half an answer' });
  await leave(chat);
  const half = [{ parts: [{ text: 'One' }] }, { parts: [{ text: 'Half an answer' }] }];
  // The conversation is opened again at once, while the write of its answer may still be under way.
  await now().handleSelectSession(id);
  expect(now().viewMessages).toMatchObject(half);
  await settle();
  expect((await stores.local.read('a', id))?.messages).toMatchObject(half);
});

it('stores a turn that one workspace could not keep in no other workspace', async () => {
  const { enter, submit, local, stores } = setUp(CLI);
  const save = vi.spyOn(stores.local, 'save').mockRejectedValue(new Error('full'));
  enter('a');
  submit('One');
  local.stream({ kind: 'text', text: 'Whole' });
  local.setState({ status: 'idle' });
  await settle();
  save.mockRestore();
  enter('b');
  await settle();
  expect(await stores.local.list('b')).toEqual([]);
});

it('stores a typed title after the one by a model that is still on its way', async () => {
  const { enter, submit, now, cloud, stores } = setUp();
  const { rename } = stores.cloud;
  const slow = Promise.withResolvers<void>();
  stores.cloud.persistTurn = async (namespace, session) => {
    await stores.cloud.save(namespace, session);
    return { title: 'By the model' };
  };
  stores.cloud.rename = async (...change) => {
    if (change[2] === 'By the model') await slow.promise;
    await rename(...change);
  };
  enter();
  submit('One');
  cloud.setState({ status: 'idle' });
  await settle();
  const renamed = now().handleRenameSession(now().activeSessionId, 'Mine');
  await settle();
  slow.resolve();
  await renamed;
  await settle();
  expect(await stores.cloud.list('a')).toMatchObject([{ title: 'Mine' }]);
});

it('stores, moves and deletes a conversation while its title is still being asked for', async () => {
  const { enter, submit, pick, now, local, stores } = setUp(CLI);
  stores.local.persistTurn = async (namespace, session) => {
    await stores.local.save(namespace, session);
    return { title: new Promise(() => {}) };
  };
  enter();
  for (const text of ['One', 'Two']) {
    submit(text);
    local.setState({ status: 'idle' });
    await settle();
  }
  expect(await stores.local.list('a')).toMatchObject([{ messages: now().viewMessages }]);
  pick(HOSTED);
  await settle();
  expect(now()).toMatchObject({ modelKey: HOSTED, switchingLane: false });
  await now().handleDeleteSession(now().activeSessionId);
  expect(await stores.cloud.list('a')).toEqual([]);
});

it('says that a turn was refused by its store, until a later write has it', async () => {
  const { enter, submit, now, local, stores } = setUp(CLI);
  const { save } = stores.local;
  stores.local.save = () => Promise.reject(new Error('No room'));
  enter();
  submit('One');
  local.setState({ status: 'idle' });
  await settle();
  expect(now().storeNote).toEqual({ what: 'turnNotStored' });
  stores.local.save = save;
  submit('Two');
  local.setState({ status: 'idle' });
  await settle();
  expect(now().storeNote).toBeNull();
  expect(await stores.local.list('a')).toMatchObject([{ messages: now().viewMessages }]);
});

it('takes back a compaction that could not be stored, and says so', async () => {
  const { enter, now, cloud, stores } = setUp();
  await stores.cloud.save('a', storedSession('old'));
  enter();
  await now().handleSelectSession('old');
  const { viewMessages: whole } = now();
  stores.cloud.save = () => Promise.reject(new Error('Too large'));
  cloud.setState({ messages: [textTurn('assistant', 'In short.', 'compact-1')] });
  await settle();
  expect(now()).toMatchObject({
    storeNote: { what: 'compactionNotStored' },
    viewMessages: whole,
    activeSessionId: 'old',
  });
  expect(await stores.cloud.list('a')).toHaveLength(1);
});

it('leaves a compacted conversation under its id when it is opened, for a second device has it open too', async () => {
  const { enter, now, stores } = setUp();
  const messages = [textTurn('assistant', 'In short.', 'compact-1'), textTurn('user', 'One')];
  await stores.cloud.save('a', storedSession('compacted', { modelKey: HOSTED, messages }));
  enter();
  await now().handleSelectSession('compacted');
  await settle();
  expect(now().activeSessionId).toBe('compacted');
  expect(await stores.cloud.list('a')).toMatchObject([{ id: 'compacted' }]);
});
