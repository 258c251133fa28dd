import { summaryText } from '@orvelle/ai/compaction.ts';
import { afterAll, expect, it, onTestFinished } from 'vitest';
import { startService } from '../../service.ts';
import { signIn } from '../../test-client.ts';
import { booksOf } from '../../wealth/test-books.ts';
import type { VendorKind } from '../fake-vendor/strict-rules.ts';
import { startFakeVendor } from '../fake-vendor.ts';
import { chatOf } from '../test-chat.ts';

const service = await startService();
const nora = await signIn(service);
afterAll(service.close);

const picture = { type: 'file', mediaType: 'image/png', url: 'data:image/png;base64,AAAA' } as const;
const statement = {
  type: 'file',
  mediaType: 'application/pdf',
  url: 'data:application/pdf;base64,AAAA',
} as const;
const portfolio = { call: 'wealth_portfolio', input: {} };

it.each<VendorKind>([
  'openai-compatible',
  'openai',
  'anthropic',
  'google',
  'openrouter',
  'deepseek',
  'kimi',
  'mistral',
])('keeps to the rules of real servers through a long conversation with %s', async (kind) => {
  const vendor = await startFakeVendor(kind);
  onTestFinished(vendor.close);
  await nora.put('/ai/keys', vendor.connection);
  const tested = await nora.post(`/ai/keys/${vendor.connection.provider}/test`, { model: 'fake-model' });
  expect(tested.body).toEqual({ ok: true, model: 'fake-model' });

  // It begins with the built-in rules, whose calls no vendor has made.
  const chat = chatOf(service, nora);
  await chat.say('What am I worth?');
  chat.routing.model = vendor.modelKey;
  vendor.script([{ reasoning: 'Both at once' }, portfolio, portfolio], [portfolio], ['Plenty.']);
  await chat.say('What is this?', [picture]);
  expect(chat.last()).toBe('Plenty.');

  // Refused all the same, it goes out again as one question, which has to pass too.
  Object.assign(chat.routing, { reasoningEffort: 'high' });
  vendor.script([portfolio], [{ status: 422 }], [portfolio], [{ status: 400 }], ['Told.']);
  await chat.say('Once more');
  expect(chat.last()).toBe('Told.');

  // Answers that end with a call, or never come.
  vendor.script([portfolio, { fault: 'error' }], [portfolio, { fault: 'cut' }], [{ status: 503 }]);
  await chat.say('Look again');
  await chat.say('And again');
  await chat.say('And now?');
  vendor.script([{ reasoning: 'Let me see' }, { fault: 'cut' }], [portfolio], ['\n\n']);
  await chat.say('Hello?');
  await chat.say('Are you there?');
  vendor.script([{ call: 'ask_user', input: { question: 'Which?' } }]);
  await chat.say('Ask me something');
  vendor.script([{ call: 'wealth_workspace_invite', input: { email: 'new@example.com', role: 'admin' } }]);
  await chat.say('Never mind. Invite somebody');
  await chat.deny();
  for (let turn = 1; turn <= 11; turn++) await chat.say(`Question ${turn}`);

  expect(vendor.refusals).toEqual([]);
  expect(chat.last()).toBe('Fine.');
});

it('goes on after a compaction with its summary, and with the last turns as they were', async () => {
  const vendor = await startFakeVendor();
  onTestFinished(vendor.close);
  await nora.put('/ai/keys', vendor.connection);
  vendor.models = [{ id: 'fake-model', architecture: { input_modalities: ['text', 'image', 'file'] } }];
  await nora.get('/ai/providers/openai-compatible/models');
  const chat = chatOf(service, nora, { model: vendor.modelKey });
  await chat.say('The first question');
  vendor.script([portfolio], [portfolio], ['A yacht.']);
  await chat.say('What is this?', [picture]);
  await chat.say('And this?', [statement]);
  await chat.say('Thank you');

  // A client sends the last six turns with thumbnails, without documents, and with their steps run together.
  const summary = {
    id: 'compact-1',
    role: 'assistant',
    parts: [{ type: 'text', text: summaryText('In short.') }],
  };
  const kept = (await chat.stored()).slice(-6).map(({ id, role }) => ({ id, role, parts: [] }));
  const compacted = chatOf(service, nora, { model: vendor.modelKey });
  await nora.post(`/ai/threads/${compacted.routing.thread}/messages`, { messages: [summary, ...kept] });
  await compacted.say('What was it again?');
  const told = () => JSON.stringify(vendor.requests.at(-1)?.messages);
  expect(told()).toMatch(/In short.*data:image\/png.*A yacht.*data:application\/pdf/);
  expect(told()).not.toContain('The first question');

  for (let turn = 1; turn <= 12; turn++) await compacted.say(`Question ${turn}`);
  expect(told()).toContain('In short.');
  expect(vendor.refusals).toEqual([]);

  // A model without eyes is still told of what was shown, but gets no picture.
  const shown = chatOf(service, nora, { model: vendor.modelKey });
  await shown.say('What is this?', [picture]);
  vendor.isBlind = true;
  vendor.models = [{ id: 'fake-model', architecture: { input_modalities: ['text'] } }];
  await nora.get('/ai/providers/openai-compatible/models');
  await shown.say('And now?');
  expect(told()).toContain('[Attached: image/png]');
  expect(vendor.refusals).toEqual([]);
});

it('goes on from a card of the built-in rules with another model, which makes the approved change no second time', async () => {
  const vendor = await startFakeVendor();
  onTestFinished(vendor.close);
  await nora.put('/ai/keys', vendor.connection);
  await booksOf(nora).add('car', { name: 'Old van', value: '5' });
  const chat = chatOf(service, nora);
  await chat.say('My old van is now worth 18,400');
  expect(chat.last()).toBe('approval open');
  chat.routing.model = vendor.modelKey;
  await chat.approve();
  expect(chat.last()).toBe('Fine.');
  const told = JSON.stringify(vendor.requests.at(-1)?.messages);
  expect(told).toMatch(/18,?400.*receipt_id/);
  // The calls of the rules have other ids than this server takes, so the request went out twice.
  expect(vendor.refusals).toHaveLength(1);
});

it('goes on from a card with a model that has no eyes for the picture in question', async () => {
  const [seeing, blind] = await Promise.all([startFakeVendor('google'), startFakeVendor('deepseek')]);
  onTestFinished(() => Promise.all([seeing.close(), blind.close()]).then(() => undefined));
  for (const { connection } of [seeing, blind]) await nora.put('/ai/keys', connection);
  blind.isBlind = true;
  await nora.get('/ai/providers/deepseek/models');
  const chat = chatOf(service, nora, { model: seeing.modelKey });
  seeing.script([{ call: 'wealth_workspace_invite', input: { email: 'seen@example.com', role: 'admin' } }]);
  await chat.say('Invite whoever this is', [picture]);
  chat.routing.model = blind.modelKey;
  await chat.approve();
  expect([chat.last(), blind.refusals]).toEqual(['Fine.', []]);

  // Nobody has looked at this one yet, so the model must not answer as if it had.
  await chat.say('And this?', [picture]);
  expect(chat.chat.error?.message).toContain('image input is not supported');
});

it.each<VendorKind>(['openai-compatible', 'openrouter'])(
  'goes on after a picture with a model of %s that turns out to have no eyes',
  async (kind) => {
    const vendor = await startFakeVendor(kind);
    onTestFinished(vendor.close);
    await nora.put('/ai/keys', vendor.connection);
    const chat = chatOf(service, nora, { model: vendor.modelKey });
    await chat.say('What is this?', [picture]);
    vendor.isBlind = true;
    await chat.say('And now?');
    expect([chat.last(), vendor.refusals.length]).toEqual(['Fine.', 1]);
  },
);

it('tells that a question got no answer, so that a change is made once however often it was asked for', async () => {
  const vendor = await startFakeVendor();
  onTestFinished(vendor.close);
  await nora.put('/ai/keys', vendor.connection);
  const chat = chatOf(service, nora, { model: vendor.modelKey });
  vendor.script([{ status: 503 }], [{ status: 400 }]);
  await chat.say('I saved 300');
  await chat.say('I saved 300');
  const [, inOrder, asText] = vendor.requests.filter(({ stream }) => stream);
  for (const request of [inOrder, asText])
    expect(JSON.stringify(request?.messages)).toMatch(/I saved 300.*changed nothing.*I saved 300/);
});

it('tells an answer whose steps were stored as one in the order in which it was given', async () => {
  const vendor = await startFakeVendor();
  onTestFinished(vendor.close);
  await nora.put('/ai/keys', vendor.connection);
  const chat = chatOf(service, nora, { model: vendor.modelKey });
  const looked = { type: 'tool-wealth_portfolio', state: 'output-available', input: {}, output: 'A lot' };
  const parts = [
    { type: 'text', text: 'Let me look.' },
    { ...looked, toolCallId: 'a' },
    { ...looked, toolCallId: 'b' },
    { type: 'text', text: 'You are rich.' },
  ];
  const question = { id: 'q', role: 'user', parts: [{ type: 'text', text: 'Am I rich?' }] };
  await nora.post(`/ai/threads/${chat.routing.thread}/messages`, {
    messages: [question, { id: 'a', role: 'assistant', parts }],
  });
  await chat.say('Thanks');
  const told = vendor.requests.find(({ stream }) => stream)?.messages.slice(1);
  expect(told?.map(({ role, content }) => `${role}: ${content ?? ''}`)).toEqual([
    'user: Am I rich?',
    'assistant: Let me look.',
    'tool: A lot',
    'assistant: ',
    'tool: A lot',
    'assistant: You are rich.',
    'user: Thanks',
  ]);
});
