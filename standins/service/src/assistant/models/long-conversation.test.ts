import type { AiProvider } from '@orvelle/config/ai-providers.ts';
import { afterAll, expect, it, onTestFinished } from 'vitest';
import { startService } from '../../service.ts';
import { signIn } from '../../test-client.ts';
import { startFakeVendor } from '../fake-vendor.ts';
import { chatOf } from '../test-chat.ts';

const service = await startService();
const nora = await signIn(service);
afterAll(service.close);

const picture = { type: 'file', mediaType: 'image/png', url: 'data:image/png;base64,AAAA' } as const;
const portfolio = { call: 'wealth_portfolio', input: {} };

it.each<AiProvider>(['openai-compatible', 'openai', 'anthropic', 'google', 'openrouter', 'deepseek', 'kimi'])(
  'keeps to the rules of real servers through a long conversation with %s',
  async (provider) => {
    const vendor = await startFakeVendor(provider);
    onTestFinished(vendor.close);
    await nora.put('/ai/keys', vendor.connection);

    // It begins with the built-in rules, whose calls no vendor has made.
    const chat = chatOf(service, nora);
    await chat.say('What am I worth?');
    chat.routing.model = vendor.modelKey;
    vendor.script([{ reasoning: 'Both at once' }, portfolio, portfolio], [portfolio], ['Plenty.']);
    await chat.say('What is this?', [picture]);
    expect(chat.last()).toBe('Plenty.');

    // Answers that end with a call, or never come.
    vendor.script([portfolio, { fault: 'error' }], [portfolio, { fault: 'cut' }], [{ status: 503 }]);
    await chat.say('Look again');
    await chat.say('And again');
    await chat.say('And now?');
    vendor.script([{ call: 'ask_user', input: { question: 'Which?' } }]);
    await chat.say('Ask me something');
    vendor.script([{ call: 'wealth_workspace_invite', input: { email: 'new@example.com', role: 'admin' } }]);
    await chat.say('Never mind. Invite somebody');
    await chat.deny();
    for (let turn = 1; turn <= 11; turn++) await chat.say(`Question ${turn}`);

    expect(vendor.refusals).toEqual([]);
    expect(chat.last()).toBe('Fine.');
  },
);
