import { expect, it } from 'vitest';
import {
  CONTINUATION_HEADER,
  CONTINUATION_OMITTED,
  CUT_OFF_CAUTION,
  composeContinuationHistory,
  continuationHistoryFrom,
  SUMMARY_PREFIX,
} from './continuation.ts';

it('tells a stored transcript in lines, and passes over what it cannot read', () => {
  const history = continuationHistoryFrom([
    null,
    { role: 'system', parts: [{ kind: 'text', text: 'rules' }] },
    {
      role: 'user',
      parts: ['bare', { kind: 'text', text: ' Read ' }, { kind: 'image' }, { kind: 'pdf', name: 'a\nb.pdf' }],
    },
    { role: 'assistant', parts: [{ kind: 'reasoning', text: 'hm' }] },
    {
      role: 'assistant',
      parts: [
        { kind: 'tool' },
        { kind: 'tool', name: 'a', detail: ' ' },
        { kind: 'tool', name: 'b', detail: 'x'.repeat(201) },
        { kind: 'tool', name: 'c', status: 'running', detail: '{"amount":5}' },
      ],
    },
  ]);
  expect(composeContinuationHistory({ history }).split('\n\n')).toEqual([
    CONTINUATION_HEADER,
    'User: Read\n[Attached: image]\n[Attached: a b.pdf]',
    `Assistant: [Tool a]\n[Tool b: ${'x'.repeat(199)}…]\n[Tool c: not run]`,
  ]);
  expect(composeContinuationHistory({ history: history.slice(1, 2) })).toBe('');
});

it('warns of what an answer may have changed before it broke off', () => {
  const messages = [
    { role: 'user', parts: [{ kind: 'text', text: 'Add 5' }] },
    { role: 'user', parts: [{ kind: 'text', text: 'Add 6' }] },
    { role: 'assistant', unfinished: true, parts: [{ kind: 'text', text: 'I a' }] },
    { role: 'user', parts: [{ kind: 'text', text: 'Thanks' }] },
    { role: 'assistant', parts: [{ kind: 'text', text: 'Gladly' }] },
  ];
  const told = composeContinuationHistory({ history: continuationHistoryFrom(messages) }).split('\n\n');
  expect(told.map((block) => block.includes(CUT_OFF_CAUTION))).toEqual([
    false,
    true,
    false,
    true,
    false,
    false,
  ]);
});

it.each([
  [26, ['User: a', 'User: bbbbb', 'User: cd']],
  [19, [CONTINUATION_OMITTED, 'User: bbbbb', 'User: cd']],
  // "User: a" would still fit, but the conversation would then have a gap that nobody can see.
  [18, [CONTINUATION_OMITTED, 'User: cd']],
  [3, [CONTINUATION_OMITTED, '…cd']],
  [1, [CONTINUATION_OMITTED, '…']],
])('keeps the newest turns within %i characters', (maxChars, expected) => {
  const history = ['a', 'bbbbb', 'cd'].map((text) => ({ role: 'user' as const, text }));
  expect(composeContinuationHistory({ history, maxChars })).toBe(
    [CONTINUATION_HEADER, ...expected].join('\n\n'),
  );
});

it.each([
  [100, [`Assistant: ${SUMMARY_PREFIX} Rich`, CONTINUATION_OMITTED, 'User: new']],
  [60, [CONTINUATION_OMITTED, `User: ${'x'.repeat(40)}`, 'User: new']],
])('within %i characters, keeps a summary that leaves room for the newest turns', (maxChars, expected) => {
  const history = [
    { role: 'assistant' as const, text: `${SUMMARY_PREFIX} Rich` },
    ...['x'.repeat(40), 'new'].map((text) => ({ role: 'user' as const, text })),
  ];
  expect(composeContinuationHistory({ history, maxChars })).toBe(
    [CONTINUATION_HEADER, ...expected].join('\n\n'),
  );
});
