import { expect, it } from 'vitest';
import type { ChatViewPart } from './chat-view-message.ts';
import {
  appendChatText,
  parseQuestionPartAddress,
  questionPartAddress,
  settleOpenTools,
} from './run-transcript.ts';

it('joins streamed text only to a block of its own kind', () => {
  const parts = appendChatText(
    appendChatText(appendChatText([], 'reasoning', 'r'), 'text', 'a'),
    'text',
    'b',
  );
  expect(parts).toEqual([
    { kind: 'reasoning', text: 'r' },
    { kind: 'text', text: 'ab' },
  ]);
  expect(appendChatText(parts, 'reasoning', '')).toBe(parts);
});

it('closes the tools that a run left open, once', () => {
  const parts: ChatViewPart[] = [
    { kind: 'tool', name: 'a', status: 'running', detail: 'ls' },
    { kind: 'tool', name: 'b', status: 'running' },
    { kind: 'tool', name: 'c', status: 'error', detail: 'no' },
  ];
  const settled = settleOpenTools(parts);
  expect(settled).toMatchObject([
    { status: 'done', detail: 'ls (interrupted)' },
    { status: 'done', detail: 'interrupted' },
    { status: 'error', detail: 'no' },
  ]);
  expect(settleOpenTools(settled)).toBe(settled);
});

it('reads a question card’s address, and nothing else as one', () => {
  expect(parseQuestionPartAddress(questionPartAddress('a#b', 3))).toEqual({ requestId: 'a#b', index: 3 });
  for (const id of ['#3', '123', 'req#', 'req#-1', 'req#1.5', undefined])
    expect(parseQuestionPartAddress(id), id).toBeNull();
});
