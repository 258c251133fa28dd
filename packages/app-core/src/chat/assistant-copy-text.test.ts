import type { ChatViewPart } from '@orvelle/ai/chat-view-message.ts';
import { expect, it } from 'vitest';
import { assistantCopyText } from './assistant-copy-text.ts';

const text = (value: string): ChatViewPart => ({ kind: 'text', text: value });
const tool: ChatViewPart = { kind: 'tool', name: 'wealth_get', status: 'done' };

it.each<[ChatViewPart[], string]>([
  [[text(' **A** '), tool, text('B'), text('')], '**A** \n\nB'],
  [[text('A'), text(''), text('B')], 'A\n\n\n\nB'],
  [[{ kind: 'reasoning', text: 'Hmm' }, tool], ''],
])('copies the prose alone (case %#)', (parts, expected) => {
  expect(assistantCopyText(parts)).toBe(expected);
});
