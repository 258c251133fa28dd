import { readChatDraft, writeChatDraft } from '@orvelle/app-core/chat/chat-drafts.ts';
import { openChat, openVendorChat } from '@orvelle/screen-tests/open-chat.tsx';
import { startFakeVendor } from '@orvelle/service-standin/assistant/fake-vendor.ts';
import { FIRM_ID, HOUSEHOLD_ID } from '@orvelle/service-standin/people.ts';
import { signIn } from '@orvelle/service-standin/test-client.ts';
import { waitFor } from '@testing-library/react';
import { describe, expect, it, onTestFinished } from 'vitest';
import { authClient } from '../lib/auth-client.ts';
import { noteChatShown } from '../lib/chat/chat-runtime.ts';

const titles = ({ now }: Pick<Awaited<ReturnType<typeof openChat>>, 'now'>) =>
  now().sessions.map(({ title }) => title);

it('opens the last conversation at the start, and takes along what was typed meanwhile', async () => {
  const chat = await openChat({
    async prepare({ client, control }) {
      const messages = [
        { id: 'u', role: 'user', parts: [{ type: 'text', text: 'Earlier' }] },
        { id: 'a', role: 'assistant', parts: [{ type: 'text', text: 'Hm.</think>Yes' }] },
      ];
      await client.post('/ai/threads/last/messages', { messages, title: 'Last', modelKey: 'openai::m' });
      const { body } = await client.get<{ user: { id: string } }>('/auth/get-session');
      localStorage.setItem(`chat_active_session:${body.user.id}`, 'last');
      await control.fault({ path: '/ai/threads/last', effect: 'hold', times: 'always' });
    },
  });
  writeChatDraft(chat.now().activeSessionId, 'Half a thought');
  await waitFor(async () => {
    // Repeated, because a read that has just reached the service may be held only after the first order.
    await chat.control.order('clear-faults');
    expect(chat.now()).toMatchObject({ activeSessionId: 'last', modelKey: 'openai::m' });
  });
  expect([chat.shown(), readChatDraft('last')]).toEqual([['Earlier', 'Yes'], 'Half a thought']);
  expect(chat.requests.filter(({ path, method }) => path.startsWith('/ai/') && method !== 'GET')).toEqual([]);
});

it('keeps the model of an opened chat to that chat', async () => {
  const chat = await openChat({
    as: 'maja',
    async prepare({ client }) {
      const messages = [{ id: 'u', role: 'user', parts: [{ type: 'text', text: 'Earlier' }] }];
      await client.post('/ai/threads/old/messages', { messages, title: 'Old', modelKey: 'openai::m' });
    },
  });
  await waitFor(() => expect(chat.now().modelKey).toMatch(/^platform::/));
  const { modelKey } = chat.now();
  const switchWorkspace = () => authClient.organization.setActive({ organizationId: FIRM_ID });
  for (const leave of [() => chat.now().handleNewSession(), switchWorkspace]) {
    await chat.run(({ handleSelectSession }) => handleSelectSession('old'));
    expect(chat.now().modelKey).toBe('openai::m');
    await chat.run(leave);
    await waitFor(() => expect(chat.now()).toMatchObject({ viewMessages: [], modelKey }));
    // The default must not be stored, or it would not follow the default of a later version.
    expect(localStorage.getItem('chat_model_default')).toBeNull();
  }
});

it('keeps a typed title through later turns, and names a cleared chat anew', async () => {
  const chat = await openVendorChat();
  await chat.say('One');
  await waitFor(() => expect(titles(chat)).toEqual(['A title by the model']));
  const { activeSessionId: id, handleRenameSession } = chat.now();
  await handleRenameSession(id, 'Mine');
  await chat.say('Two');
  await chat.say('Three');
  expect((await chat.threads())[0]?.title).toBe('Mine');

  chat.vendor.shortAnswer = 'Another subject';
  await chat.run(({ handleClearConversation }) => handleClearConversation());
  await chat.say('Anew');
  await waitFor(() => expect(chat.now().sessions).toMatchObject([{ id, title: 'Another subject' }]));
});

describe('clear and delete', () => {
  it('holds a turn back until the delete has settled', async () => {
    const chat = await openVendorChat();
    await chat.say('Old');
    await chat.control.fault({ method: 'DELETE', path: '/ai/threads/*', effect: 'hold' });
    void chat.run(({ handleClearConversation }) => handleClearConversation());
    chat.submit('New');
    await chat.held();
    expect([chat.shown(), chat.turnsSent().length]).toEqual([[], 1]);
    await chat.control.order('release-answers');
    await waitFor(async () => expect(await chat.stored()).toEqual(['New', 'Fine.']));
  });

  it('goes on under a fresh id when the delete fails', async () => {
    const chat = await openVendorChat();
    await chat.say('Old');
    const oldId = chat.now().activeSessionId;
    await chat.control.fault({ method: 'DELETE', path: '/ai/threads/*', effect: 'refuse', status: 500 });
    void chat.run(({ handleClearConversation }) => handleClearConversation());
    chat.submit('New');
    writeChatDraft(oldId, 'Typing');
    await waitFor(async () => expect(await chat.stored()).toEqual(['New', 'Fine.']));
    expect(await chat.stored(oldId)).toEqual(['Old', 'Fine.']);
    expect(readChatDraft(chat.now().activeSessionId)).toBe('Typing');
  });

  it('ends the run of a chat that is deleted, which stays gone', async () => {
    const chat = await openVendorChat();
    chat.vendor.script(['Half ', { fault: 'hang' }]);
    await chat.say('One', 'streaming');
    await chat.run(({ handleDeleteSession, activeSessionId }) => handleDeleteSession(activeSessionId));
    await waitFor(() => expect(chat.vendor.openAnswers).toBe(0));
    expect([chat.shown(), chat.now().sessionSummaries, await chat.threads()]).toEqual([[], [], []]);
  });
});

describe('compaction', () => {
  async function longChat() {
    const chat = await openVendorChat();
    await chat.say('Other');
    const otherId = chat.now().activeSessionId;
    chat.run(({ handleNewSession }) => handleNewSession());
    for (const text of ['One', 'Two', 'Three', 'Four']) await chat.say(text);
    await waitFor(() => expect(titles(chat)).toEqual(['A title by the model', 'A title by the model']));
    chat.vendor.shortAnswer = 'In short';
    const ids = async () => (await chat.threads()).map(({ id }) => id).sort();
    return { ...chat, otherId, longId: chat.now().activeSessionId, ids };
  }

  it('files the recap under a fresh id, with the draft and the title', async () => {
    const chat = await longChat();
    writeChatDraft(chat.longId, 'Typing');
    expect(await chat.now().compactHistory()).toBe('compacted');
    await waitFor(async () => expect(await chat.ids()).not.toContain(chat.longId));
    await chat.say('Five');
    expect(chat.shown().slice(0, 2)).toEqual([expect.stringContaining('In short'), 'Two']);
    expect(await chat.stored()).toEqual(chat.shown());
    expect(readChatDraft(chat.now().activeSessionId)).toBe('Typing');
    await waitFor(() => expect(titles(chat)).toEqual(['A title by the model', 'A title by the model']));
  });

  it('loses nothing that another device has said meanwhile', async () => {
    const { client, vendor, longId, ...chat } = await longChat();
    const messages = [{ id: 'u', role: 'user', parts: [{ type: 'text', text: 'From the phone' }] }];
    await client.post('/ai/chat', { thread: longId, model: vendor.modelKey, messages });
    expect(await chat.now().compactHistory()).toBe('compacted');
    await waitFor(async () => expect(await chat.ids()).not.toContain(longId));
    expect((await chat.stored())?.slice(-2)).toEqual(['From the phone', 'Fine.']);
  });

  it.each([
    ['/ai/summarize', 'skipped'],
    ['/ai/threads/*', 'compacted'],
  ])('loses nothing when another chat is opened during POST %s', async (path, outcome) => {
    const chat = await longChat();
    await chat.control.fault({ method: 'POST', path, effect: 'hold' });
    const compacting = chat.now().compactHistory();
    await chat.held();
    await chat.now().handleSelectSession(chat.otherId);
    await chat.control.order('release-answers');
    expect(await compacting).toBe(outcome);

    await waitFor(async () => expect(await chat.ids()).toEqual([chat.longId, chat.otherId].sort()));
    expect([chat.now().activeSessionId, chat.shown()]).toEqual([chat.otherId, ['Other', 'Fine.']]);
    expect(await chat.stored(chat.longId)).toHaveLength(8);
  });

  it.each(['/ai/summarize', '/ai/threads/*'])(
    'is shown, and a turn waits for it, during POST %s',
    async (path) => {
      const chat = await longChat();
      await chat.control.fault({ method: 'POST', path, effect: 'hold' });
      void chat.run(({ compactHistory }) => compactHistory());
      await chat.held();
      chat.submit('Five');
      expect(chat.now()).toMatchObject({ waitsFor: 'summary', queuedMessages: [{ text: 'Five' }] });
      await chat.control.order('release-answers');
      await waitFor(async () => {
        expect(await chat.ids()).not.toContain(chat.longId);
        expect((await chat.stored())?.slice(-2)).toEqual(['Five', 'Fine.']);
      });
      expect((await chat.stored())?.[0]).toContain('In short');
      expect(chat.now()).toMatchObject({ waitsFor: null, queuedMessages: [] });
    },
  );

  it('sends what waits behind a compaction that fails, or that "Send now" ends', async () => {
    const chat = await longChat();
    await chat.control.fault({ path: '/ai/summarize', effect: 'hold', times: 2 });
    void chat.run(({ compactHistory }) => compactHistory());
    await chat.held();
    chat.submit('Five');
    chat.run(({ handleSendQueuedNow, queuedMessages }) => handleSendQueuedNow(queuedMessages[0]?.id ?? ''));
    await waitFor(() => expect(chat.shown().slice(-2)).toEqual(['Five', 'Fine.']));
    await chat.control.order('clear-faults');
    await chat.control.fault({ path: '/ai/summarize', effect: 'refuse', status: 500 });
    void chat.run(({ compactHistory }) => compactHistory());
    chat.submit('Six');
    await waitFor(() => expect(chat.shown().slice(-2)).toEqual(['Six', 'Fine.']));
    expect(chat.shown()[0]).toBe('One');
  });

  it('keeps the old thread alone when the answer to its copy is lost', async () => {
    const chat = await longChat();
    await chat.control.fault({ method: 'POST', path: '/ai/threads/*', effect: 'drop' });
    await chat.now().compactHistory();
    await waitFor(() => expect(chat.requests.map(({ method }) => method)).toContain('DELETE'));
    await waitFor(async () => expect(await chat.ids()).toEqual([chat.longId, chat.otherId].sort()));
    expect(chat.now().activeSessionId).toBe(chat.longId);
  });

  it('compacts by itself when the window fills', async () => {
    const chat = await openVendorChat();
    chat.vendor.script(['Fine.'], ['Fine.'], ['Fine.'], ['x'.repeat(490_000)]);
    for (const text of ['One', 'Two', 'Three', 'Four']) await chat.say(text);
    await waitFor(async () => expect((await chat.stored())?.[0]).toContain('[Earlier conversation summary]'));
  });

  it('says that a window is too small when the instructions and the tools alone fill it', async () => {
    const chat = await openVendorChat(7_000);
    for (const text of ['One', 'Two', 'Three', 'Four']) await chat.say(text);
    expect(chat.now().backend.tooSmallWindow).toBe(7_000);
    expect(chat.shown()[0]).toBe('One');
  });
});

describe('beside another device', () => {
  const turn = (id: string, role: string, text: string) => ({ id, role, parts: [{ type: 'text', text }] });

  /** A chat of one answered question, and what the other device does to it. */
  async function sharedChat() {
    const chat = await openVendorChat();
    await chat.say('One');
    await waitFor(() => expect(titles(chat)).toEqual(['A title by the model']));
    const { client, vendor } = chat;
    const id = chat.now().activeSessionId;
    return {
      ...chat,
      remove: () => client.delete(`/ai/threads/${id}`),
      ask: (text: string) =>
        client.post('/ai/chat', { thread: id, model: vendor.modelKey, messages: [turn(text, 'user', text)] }),
      async compact() {
        const { body } = await client.get<{ messages: object[] }>(`/ai/threads/${id}`);
        const recap = turn('compact-1', 'assistant', '[Earlier conversation summary]\nIn short');
        await client.post('/ai/threads/compacted/messages', {
          messages: [recap, ...body.messages.slice(-1)],
          modelKey: vendor.modelKey,
        });
        await client.delete(`/ai/threads/${id}?replacedBy=compacted`);
      },
    };
  }
  type SharedChat = Awaited<ReturnType<typeof sharedChat>>;

  it.each<[string, (chat: SharedChat) => unknown, string, string[]]>([
    [
      'compacted',
      ({ compact }) => compact(),
      'changedElsewhere',
      [expect.stringContaining('In short'), 'Fine.'],
    ],
    ['deleted', ({ remove }) => remove(), 'deletedElsewhere', []],
    [
      'cleared and gone on with',
      ({ remove, ask }) => Promise.resolve(remove()).then(() => ask('Anew')),
      'changedElsewhere',
      ['Anew', 'Fine.'],
    ],
    [
      'cleared and begun with the same words',
      ({ remove, ask }) => Promise.resolve(remove()).then(() => ask('One')),
      'changedElsewhere',
      ['One', 'Fine.'],
    ],
  ])(
    'sends nothing to a chat that was %s there, but says so and follows it',
    async (_, change, what, shown) => {
      const chat = await sharedChat();
      await change(chat);
      chat.submit('Sold it');
      await waitFor(() => expect(chat.now().storeNote).toEqual({ what }));
      expect(chat.shown()).toEqual(shown);
      expect(JSON.stringify(chat.vendor.requests)).not.toContain('Sold it');
      expect(readChatDraft(chat.now().activeSessionId)).toBe('Sold it');

      await chat.say('Sold it');
      expect(chat.now().storeNote).toBeNull();
      expect(await chat.stored()).toEqual([...shown, 'Sold it', 'Fine.']);
    },
  );

  it('shows what became of a card that was answered there', async () => {
    const chat = await sharedChat();
    chat.vendor.script([{ call: 'ask_user', input: { question: 'Which car?' } }]);
    await chat.say('Sold my car');
    await chat.ask('Never mind');
    const card = chat.partsOf('question')[0]!;
    chat.now().backend.answerQuestion?.({ runId: card.runId, toolCallId: card.toolCallId, answer: 'Old' });
    await waitFor(() => expect(chat.now().storeNote).toEqual({ what: 'changedElsewhere' }));
    expect(chat.shown().slice(-2)).toEqual(['Never mind', 'Fine.']);
  });

  it.each([
    ['', [], ['Two']],
    [' and that had called a tool', [[{ call: 'wealth_portfolio', input: {} }]], []],
  ])('has the whole of an answer during which the chat was compacted there%s', async (_, steps, asked) => {
    const chat = await sharedChat();
    const gate = Promise.withResolvers<void>();
    chat.vendor.script(...steps, ['Your savings come to €1', { until: gate.promise }, '45,300.']);
    await chat.say('Two', 'streaming');
    await waitFor(() => expect(chat.shown().at(-1)).toBe('Your savings come to €1'));
    const compacting = chat.compact();
    await waitFor(async () => expect(await chat.stored('compacted')).toHaveLength(2));
    gate.resolve();
    await Promise.all([compacting, chat.until('idle')]);
    const answer = 'Your savings come to €145,300.';
    expect(chat.shown().at(-1)).toBe(answer);
    expect(await chat.stored('compacted')).toEqual([expect.stringContaining('In short'), ...asked, answer]);
  });

  it.each([
    ['', 0],
    [', and its first reads fail', 2],
  ])('does not pass off half an answer for all of it when the chat is deleted there%s', async (_, times) => {
    const chat = await sharedChat();
    chat.vendor.script(['Your savings come to €1', { fault: 'hang' }]);
    await chat.say('Two', 'streaming');
    const failure = { method: 'GET', path: '/ai/threads/*', effect: 'refuse', status: 503 } as const;
    if (times) await chat.control.fault({ ...failure, times });
    await chat.remove();
    await waitFor(() => expect(chat.now().storeNote).toEqual({ what: 'deletedElsewhere' }));
    expect(chat.shown()).toEqual([]);
  });

  it.each<[string, (chat: SharedChat, breakOff: () => void) => unknown, object]>([
    ['breaks off', (_, breakOff) => breakOff(), { viewMessages: [{}, {}, {}, { unfinished: true }] }],
    [
      'is deleted with its chat',
      ({ remove }) => remove(),
      { viewMessages: [], storeNote: { what: 'deletedElsewhere' } },
    ],
  ])(
    'does not pass off half an answer for all of it when it was asked for there and %s',
    async (_, end, shown) => {
      const chat = await sharedChat();
      const gate = Promise.withResolvers<void>();
      chat.vendor.script(
        ['Let me look.', { call: 'wealth_portfolio', input: {} }],
        [{ until: gate.promise }, { fault: 'cut' }],
      );
      const asked = chat.ask('Two');
      await waitFor(async () => expect((await chat.stored())?.at(-1)).toBe('Let me look.'));
      window.dispatchEvent(new Event('focus'));
      await waitFor(() => expect(chat.now().waitsFor).toBe('answer'));
      await end(chat, gate.resolve);
      await asked;
      await waitFor(() => expect(chat.now()).toMatchObject({ waitsFor: null, ...shown }));
    },
  );

  it('shows what was said there when the window is looked at again', async () => {
    const chat = await sharedChat();
    const look = () => window.dispatchEvent(new Event('focus'));
    const reads = () => chat.requests.filter(({ path }) => path.startsWith('/ai/threads/')).length;
    const [before, readsBefore] = [chat.now().viewMessages, reads()];
    look();
    await waitFor(() => {
      expect(reads()).toBeGreaterThan(readsBefore);
      expect(chat.requests.at(-1)?.path).toBe('/ai/threads');
    });
    expect(chat.now().viewMessages).toBe(before);
    await chat.ask('From the phone');
    look();
    await waitFor(() => expect(chat.shown()).toEqual(['One', 'Fine.', 'From the phone', 'Fine.']));
    await chat.remove();
    look();
    await waitFor(() => expect(chat.now().storeNote).toEqual({ what: 'deletedElsewhere' }));
  });
});

it('leaves the chat, its run and its queue behind when the workspace is switched', async () => {
  const chat = await openChat({ as: 'maja' });
  const switchTo = async (organizationId: string) => {
    const { activeSessionId } = chat.now();
    await authClient.organization.setActive({ organizationId });
    await waitFor(() => expect(chat.now().activeSessionId).not.toBe(activeSessionId));
  };
  await switchTo(FIRM_ID);
  await chat.control.order('credit', { person: 'maja', amount: '5' });
  await chat.control.order('chat', { pauseMs: 60_000 });
  for (const text of ['What am I worth?', 'And then?']) chat.submit(text);
  await waitFor(() => expect(titles(chat)).toHaveLength(1));
  expect(chat.now().backend.status).toBe('submitted');

  await switchTo(HOUSEHOLD_ID);
  const { namespace, activeSessionId } = chat.now();
  expect(chat.now()).toMatchObject({
    viewMessages: [],
    queuedMessages: [],
    sessions: [],
    backend: { status: 'idle' },
  });
  expect(localStorage.getItem(`chat_active_session:${namespace}`)).toBe(activeSessionId);
  expect([await chat.threads(), chat.turnsSent().length]).toEqual([[], 1]);
});

it('offers the models that the keys of the workspace reach', async () => {
  const vendor = await startFakeVendor();
  onTestFinished(vendor.close);
  const chat = await openChat({
    as: 'maja',
    prepare: async ({ service }) => (await signIn(service, 'nora')).put('/ai/keys', vendor.connection),
  });
  const connected = () => chat.now().options.providers.flatMap(({ id, connected }) => (connected ? id : []));
  // The second read follows the attempt to start a runtime.
  noteChatShown();
  await waitFor(() => expect(chat.requests.filter(({ path }) => path === '/ai/models')).toHaveLength(2));
  expect(connected()).toEqual(['platform', vendor.connection.provider]);
  await authClient.organization.setActive({ organizationId: FIRM_ID });
  await waitFor(() => expect(connected()).toEqual(['platform']));
});

it("fills a vendor's pane once its key is saved, and then asks no more", async () => {
  const vendor = await startFakeVendor();
  onTestFinished(vendor.close);
  const chat = await openChat();
  const { provider } = vendor.connection;
  async function reloadAndLook() {
    const { discover, reload } = chat.now().options;
    chat.run(reload);
    await waitFor(() => expect(chat.now().options.discover).not.toBe(discover));
    chat.run(({ options }) => options.discover(provider));
  }
  await reloadAndLook();
  await waitFor(() => expect(chat.now().options.attachmentState.discovered.get(provider)).toEqual([]));
  await chat.client.put('/ai/keys', vendor.connection);
  await reloadAndLook();
  await waitFor(() =>
    expect(chat.now().options.modelsFor(provider)).toMatchObject([{ key: vendor.modelKey }]),
  );
  await reloadAndLook();
  await reloadAndLook();
  expect(chat.requests.filter(({ path }) => path.startsWith('/ai/providers/'))).toHaveLength(2);
});
