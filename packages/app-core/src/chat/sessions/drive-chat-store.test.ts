import type { StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import { expect, it, vi } from 'vitest';
import { imageOriginalUrl, rememberImageOriginal } from '../attachments/image-originals.ts';
import { LocalDriveRequestError } from '../errors/local-drive-errors.ts';
import { createDriveChatStore, type DriveChats } from './drive-chat-store.ts';
import { normalizeChatTitle } from './title-request.ts';

const SEED = { id: 'c', modelKey: 'codex@local', userText: 'My flat' };

const chat = (text = SEED.userText): StoredChatSession => ({
  id: 'c',
  title: text,
  updatedAt: 1,
  modelKey: SEED.modelKey,
  messages: [{ id: text, role: 'user', parts: [{ kind: 'text', text }] }],
});

function openStore() {
  const chats = new Map<string, StoredChatSession>();
  const asks: PromiseWithResolvers<{ text: string | null }>[] = [];
  const client = {
    listChats: vi.fn(async () => [...chats.values()]),
    readChat: async (_, id) => chats.get(id) ?? null,
    saveChat: vi.fn(async (_: string, session: StoredChatSession, _replaces?: number | null) => {
      chats.set(session.id, session);
    }),
    deleteChat: vi.fn(async (_: string, id: string) => void chats.delete(id)),
    renameChat: async (_, id, title) => void chats.set(id, { ...chat(), ...chats.get(id), title }),
    title() {
      const ask = Promise.withResolvers<{ text: string | null }>();
      asks.push(ask);
      return ask.promise;
    },
  } satisfies DriveChats;
  const ensure = vi.fn(async () => true);
  const store = createDriveChatStore(client, ensure) as Required<ReturnType<typeof createDriveChatStore>>;
  const answerAsk = async (index: number, text: string | null) => {
    await vi.waitFor(() => expect(asks).toHaveLength(index + 1));
    asks[index]?.resolve({ text });
  };
  /** Resolves with the title that the conversation gets. */
  const storeTurn = async (turn = chat()) => (await store.persistTurn('n', turn, 'local'))?.title;
  return { store, storeTurn, chats, asks, answerAsk, client, ensure, title: () => chats.get('c')?.title };
}

it('waits for a runtime that is coming up, and lists no empty shell', async () => {
  const { store, chats, client, ensure } = openStore();
  chats.set('c', { ...chat(), title: '' }).set('shell', { ...chat(''), id: 'shell', messages: [] });
  client.listChats.mockRejectedValueOnce(new Error('down'));
  expect(await store.list('n')).toMatchObject([{ id: 'c' }]);
  client.listChats.mockRejectedValueOnce(new Error('down'));
  ensure.mockRejectedValueOnce(new Error('other'));
  await expect(store.list('n')).rejects.toThrow('down');
});

it('deletes the full-size pictures of a chat along with it, but not before', async () => {
  const { store, chats, client } = openStore();
  const payslip = { kind: 'image', url: 'data:small', mediaType: 'image/png' } as const;
  chats.set('c', { ...chat(), messages: [{ id: 'one', role: 'user', parts: [payslip] }] });
  rememberImageOriginal(payslip.url, 'data:full');
  client.deleteChat.mockRejectedValueOnce(new Error('down'));
  await expect(store.delete('n', 'c')).rejects.toThrow('down');
  expect(imageOriginalUrl(payslip.url)).toBe('data:full');
  await store.delete('n', 'c');
  expect(imageOriginalUrl(payslip.url)).toBeNull();
});

it.each([
  { reply: 'Title: "a flat."', typed: null, title: 'A flat' },
  { reply: 'A flat', typed: 'Mine', title: 'Mine' },
  { reply: null, typed: null, title: 'My flat' },
])('with the reply $reply and the typed title $typed it asks once and ends as $title', async (row) => {
  const { store, storeTurn, asks, answerAsk, title } = openStore();
  const naming = store.beginNaming('n', SEED, 'local');
  // Not awaited: a rename must survive a write that is under way.
  void store.persistProgress('n', chat(), 'local');
  if (row.typed) void store.rename('n', 'c', row.typed);
  await answerAsk(0, row.reply);
  await naming;
  expect(await storeTurn()).toBeNull();
  await storeTurn();
  expect([title(), asks.length]).toEqual([row.title, 1]);
});

it('loses no name to a runtime that is coming up, nor one that comes before the first write', async () => {
  const { store, storeTurn, asks, answerAsk, ensure } = openStore();
  const serving = Promise.withResolvers<boolean>();
  ensure.mockReturnValueOnce(serving.promise);
  const naming = store.beginNaming('n', SEED, 'local');
  await Promise.resolve();
  expect(asks).toHaveLength(0);
  serving.resolve(true);
  await answerAsk(0, 'A flat');
  await naming;
  expect(await storeTurn()).toBe('A flat');
});

it('keeps a turn that the runtime has stored between the read and the save', async () => {
  const { store, chats, client } = openStore();
  chats.set('c', chat('My car'));
  const theirs = { ...chat('My boat'), updatedAt: 2 };
  client.saveChat.mockImplementationOnce(async () => {
    chats.set('c', theirs);
    throw new LocalDriveRequestError('The chat was changed meanwhile', 412);
  });
  await store.persistProgress('n', chat(), 'local');
  expect(client.saveChat.mock.calls.map(([, , replaces]) => replaces)).toEqual([1, 2]);
  expect(chats.get('c')?.messages).toEqual([...theirs.messages, ...chat().messages]);
});

it('names a cleared conversation for what it has become', async () => {
  const { store, answerAsk } = openStore();
  await store.persistProgress('n', chat(), 'local');
  const naming = store.beginNaming('n', SEED, 'local');
  await answerAsk(0, 'A flat');
  await naming;
  await store.delete('n', 'c');

  // The next write of the chat waits for this one, and so must not wait for the title.
  const settled = await store.persistTurn('n', chat('My car'), 'local');
  await answerAsk(1, 'A car');
  expect(await settled?.title).toBe('A car');
});

it.each([
  ['## **Chat title - “sold the\n car!”**', 'Sold the car'],
  ['Title:', null],
  ['?!', null],
  ['A'.repeat(120), 'A'.repeat(120)],
  ['A'.repeat(121), null],
])('cleans the reply %j', (reply, title) => {
  expect(normalizeChatTitle(reply)).toBe(title);
});
