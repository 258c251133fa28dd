import { expect, it } from 'vitest';
import {
  applyCompaction,
  flattenTranscript,
  messageText,
  replayedText,
  shouldAutoCompact,
  summaryBody,
} from './compaction.ts';
import type { StreamedMessage } from './streamed-message.ts';

const turn = <Part extends { type: string }>(...parts: Part[]): StreamedMessage => ({
  id: 'm',
  role: 'user',
  parts,
});
const said = (text: string) => turn({ type: 'text', text });
const turns = (count: number, chars: number) => Array.from({ length: count }, () => said('x'.repeat(chars)));

it.each([
  ['at 0.7 of the window', [...turns(19, 28_000), ...turns(1, 27_997)], 0, true],
  ['just below it', [...turns(19, 28_000), ...turns(1, 27_996)], 0, false],
  ['with nothing older than what is kept', turns(6, 200_000), 0, false],
  ['two turns after a compaction', turns(9, 200_000), 7, false],
  ['three turns after it', turns(10, 200_000), 7, true],
  ['when the long turns are no longer replayed', [...turns(5, 200_000), ...turns(20, 10)], 0, false],
])('compacts %s: %#', (_, messages, lastCompactedCount, expected) => {
  expect(shouldAutoCompact({ messages, lastCompactedCount })).toBe(expected);
});

it('counts what the model reads again, and tells the summariser only what was said', () => {
  const message = turn(
    { type: 'data-reasoning', data: { text: 'hm' } },
    { type: 'tool-a', state: 'output-available', output: { a: 1 } },
    { type: 'tool-b', state: 'output-error', errorText: 'no' },
    { type: 'tool-c', state: 'input-available', input: 'later' },
    { type: 'source-url', text: 'page' },
  );
  expect(replayedText(message)).toBe('hm{"a":1}no');
  expect(flattenTranscript([said('a'), message, said('b')])).toBe('user: a\nuser: b');
});

it('puts a summary before the last six turns, which lose what was measured', () => {
  const messages = [...turns(6, 1), { ...said('last'), metadata: { usage: {}, other: 1 } }];
  const [summary, ...kept] = applyCompaction(messages, 'In short.', 'compact-1');
  expect(summaryBody(`  ${messageText(summary!)}`)).toBe('In short.');
  expect(kept[0]).toBe(messages[1]);
  expect(kept[5]?.metadata).toEqual({ other: 1 });
  expect(applyCompaction(kept, 'Again.', 'compact-2')).toBe(kept);
});
