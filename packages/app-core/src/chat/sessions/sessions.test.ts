import { summaryBody } from '@orvelle/ai/compaction.ts';
import { describe, expect, it, vi } from 'vitest';
import { classifyDesktopBackend } from '../lanes/chat-lane.ts';
import { createChatSessions } from './chat-sessions.ts';
import { createLaneChatStore } from './lane-chat-store.ts';
import { memorySeams, storedSession } from './test-sessions.ts';

describe('in the page’s storage', () => {
  it('keeps the 50 newest that are sound, and nothing without a namespace', () => {
    const items = new Map([
      ['chat_sessions:u', JSON.stringify([{ ...storedSession('broken'), messages: [{ id: 'm' }] }])],
    ]);
    const sessions = createChatSessions(memorySeams(items));
    for (let n = 51; n > 0; n -= 1) sessions.saveSession(' u ', storedSession(`s${n}`, { updatedAt: n }));
    sessions.saveSession(' ', storedSession('nowhere'));
    sessions.writeActiveSessionId('', 'nowhere');

    const ids = sessions.listSessions('u').map(({ id }) => id);
    expect([ids.length, ids[0], ids.at(-1)]).toEqual([50, 's51', 's2']);
    expect([...items.keys()]).toEqual(['chat_sessions:u']);
  });

  it('tells of the open conversation only in its own namespace, also without storage', () => {
    const sessions = createChatSessions({ broadcast: memorySeams().broadcast });
    const heard = vi.fn();
    sessions.onActiveSessionChanged('u', heard);
    sessions.writeActiveSessionId('u', 'a');
    sessions.notifyActiveSessionChanged('other', 'b');
    sessions.notifyActiveSessionChanged('u', 'a');
    expect([heard.mock.calls, sessions.readActiveSessionId('u')]).toEqual([[['a']], null]);
  });
});

describe('over both lanes', () => {
  const down = new Error('down');
  function setUp() {
    const cloud = createChatSessions(memorySeams()).createLocalChatStore();
    const local = createChatSessions(memorySeams()).createLocalChatStore();
    const store = createLaneChatStore({ cloud, local, laneFor: classifyDesktopBackend });
    const holders = async (id: string) => ({
      cloud: !!(await cloud.read('u', id)),
      local: !!(await local.read('u', id)),
    });
    return { cloud, local, store, holders };
  }

  it('lists each conversation once, goes to the store of its newer copy, and outlasts a store that is down', async () => {
    const { cloud, local, store } = setUp();
    await cloud.save('u', storedSession('both', { updatedAt: 1 }));
    await cloud.save('u', storedSession('hosted', { updatedAt: 2 }));
    await local.save('u', storedSession('both', { updatedAt: 3 }));
    vi.spyOn(local, 'list').mockRejectedValueOnce(down);
    expect([(await store.list('u')).map(({ id }) => id), store.listIncomplete()]).toEqual([
      ['hosted', 'both'],
      true,
    ]);
    expect([(await store.list('u')).map(({ id }) => id), store.listIncomplete()]).toEqual([
      ['both', 'hosted'],
      false,
    ]);
    expect(await store.read('u', 'both')).toMatchObject({ updatedAt: 3 });
  });

  it('asks both stores about a conversation that no list has shown', async () => {
    const { cloud, local, store } = setUp();
    await cloud.save('u', storedSession('a'));
    for (const member of ['read', 'rename', 'delete'] as const)
      vi.spyOn(local, member).mockRejectedValue(down);
    await store.rename('u', 'a', 'New');
    expect(await store.read('u', 'a')).toMatchObject({ title: 'New' });
    await expect(store.delete('u', 'a')).rejects.toBe(down);

    vi.spyOn(cloud, 'rename').mockRejectedValue(new Error('offline'));
    await expect(store.rename('u', 'a', 'Newer')).rejects.toBe(down);
  });

  it('moves a conversation to the cloud as one recap, and undoes a move that fails half way', async () => {
    const { cloud, local, store, holders } = setUp();
    const session = storedSession('a');
    await store.persistTurn('u', session, 'local');
    vi.spyOn(local, 'delete').mockRejectedValueOnce(down);
    await expect(store.moveToLane('u', session, 'local', 'cloud')).rejects.toBe(down);
    expect(await holders('a')).toEqual({ cloud: false, local: true });

    await store.moveToLane('u', session, 'local', 'cloud');
    expect(await holders('a')).toEqual({ cloud: true, local: false });
    const parts = (await cloud.read('u', 'a'))?.messages.flatMap((message) => message.parts);
    expect(parts?.map((part) => part.kind === 'text' && summaryBody(part.text))).toEqual([
      'The conversation so far (you are continuing it):\n\nUser: a?\n\nAssistant: a!',
    ]);
  });

  it('has moved a conversation also when the answer to the last step is lost', async () => {
    const { cloud, store, holders } = setUp();
    const session = storedSession('a');
    await cloud.save('u', session);
    const { delete: remove } = cloud;
    vi.spyOn(cloud, 'delete').mockImplementation(async (...what) => {
      await remove(...what);
      throw down;
    });
    const movedId = await store.moveToLane('u', session, 'cloud', 'local');
    expect([await holders('a'), await holders(movedId)]).toEqual([
      { cloud: false, local: false },
      { cloud: false, local: true },
    ]);
  });

  it('lists a conversation that has moved to a CLI beside the one that another device begins under its id', async () => {
    const { cloud, store } = setUp();
    const session = storedSession('a');
    await cloud.save('u', session);
    const movedId = await store.moveToLane('u', session, 'cloud', 'local');
    await cloud.save('u', storedSession('a', { updatedAt: Date.now() }));
    expect((await store.list('u')).map(({ id }) => id)).toEqual(['a', movedId]);
    expect(await store.read('u', movedId)).toEqual({ ...session, id: movedId });
  });
});
