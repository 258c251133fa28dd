import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import { expect, it } from 'vitest';
import { knownTurns } from './known-turns.ts';

/** "yes 1" is the person's turn "yes" with the id 1, and "> Fine 2" an answer. "[image]" is a picture without words. */
const turnsOf = (texts: string[]) =>
  texts.map((text): ChatViewMessage => {
    const [, mark, words = '', id = ''] = /^(> )?(.*) (\S+)$/.exec(text) ?? [];
    const image = { kind: 'image', url: `data:${id}`, mediaType: 'image/png' } as const;
    const parts = words === '[image]' ? [image] : [{ kind: 'text', text: words } as const];
    return { id, role: mark ? 'assistant' : 'user', parts };
  });

it.each([
  ['all', ['yes 1', '> Fine 2', 'no 3'], ['yes 1', '> Fine 2'], '1 2 3'],
  [
    'only the person’s turns',
    ['yes 1', '> Fine b', 'no 3', '> Oh d'],
    ['yes 1', '> Fi 2', 'no 3'],
    '1 2 3 d',
  ],
  ['none', ['yes a', '> Fine b', '[image] c'], ['yes 1', '> Fine 2', '[image] 3', '> Nice 4'], '1 2 3'],
  [
    'none of two equal turns',
    ['yes a', '> A b', 'yes c', '> B d'],
    ['yes 1', '> A 2', 'yes 3', '> B 4'],
    '1 2 3 4',
  ],
  ['none, and never got the first of them', ['yes a', '> B b'], ['yes 1', 'yes 3', '> B 4'], '3 4'],
  ['none, and never got the second', ['yes a', '> A b'], ['yes 1', '> A 2', 'yes 3'], '1 2'],
  [
    'none, and the first answer was lost',
    ['yes a', '> A b', 'yes c', '> B d'],
    ['yes 1', 'yes 3', '> B 4'],
    '1 b 3 4',
  ],
  [
    'none, and another device spoke too',
    ['a a', '> A b', 'x c', '> X d', 'b e'],
    ['a 1', '> A 2', 'b 3'],
    '1 2 c d 3',
  ],
  [
    'the copies of a compaction',
    ['> In short s', 'yes 3', '> B 4', 'no e'],
    ['> In short s', 'yes 3', '> B 4', 'no 5'],
    's 3 4 5',
  ],
])('knows the turns again when the service has kept the ids of %s', (_, stored, shown, ids) => {
  const known = knownTurns({ messages: turnsOf(stored) }, turnsOf(shown));
  expect(known.map(({ id }) => id).join(' ')).toBe(ids);
});

it('takes half an answer for the whole only on the word of the service', () => {
  const messages = turnsOf(['yes a', '> Your savings come to €14 b']);
  const [asked, answer] = turnsOf(['yes 1', '> Your savings come to €1 2']) as [
    ChatViewMessage,
    ChatViewMessage,
  ];
  const shown = [asked, { ...answer, unfinished: true as const }];
  expect(knownTurns({ messages }, shown)[1]?.unfinished).toBe(true);
  expect(knownTurns({ messages, isAnswering: false }, shown)[1]?.unfinished).toBeUndefined();
});
