import type { LanguageModelV4Prompt } from '@ai-sdk/provider';
import { expect, it } from 'vitest';
import { asOneQuestion } from './told-history.ts';

it('tells each call with its own result, also where a server counts its ids from the start again', () => {
  const question = (text: string): LanguageModelV4Prompt[number] => ({
    role: 'user',
    content: [{ type: 'text', text }],
  });
  const call = { toolCallId: 'call_0', toolName: 'wealth_status' };
  const step = (value: string): LanguageModelV4Prompt => [
    { role: 'assistant', content: [{ type: 'tool-call', ...call, input: {} }] },
    { role: 'tool', content: [{ type: 'tool-result', ...call, output: { type: 'text', value } }] },
  ];
  const [told] = asOneQuestion([
    question('In May?'),
    ...step('worth 1'),
    question('In June?'),
    ...step('worth 2'),
    question('Now?'),
    ...step('worth 3'),
    ...step('worth 4'),
  ]);
  expect(JSON.stringify(told)).toMatch(/In May.*worth 1.*In June.*worth 2.*Now.*worth 3.*worth 4/);
});
