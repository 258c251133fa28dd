import { expect, it } from 'vitest';
import { beginChatDraft, MAX_DRAFTS, moveChatDraft, readChatDraft, writeChatDraft } from './chat-drafts.ts';
import { addStagedFiles } from './staged-files.ts';

it.each([
  ['', 'Update the flat: '],
  ['  \n', 'Update the flat: '],
  ['I sold the car\n', 'I sold the car\nUpdate the flat: '],
  ['I sold the ', 'I sold the \nUpdate the flat: '],
  ['I sold the car\nUpdate the flat: ', 'I sold the car\nUpdate the flat: '],
  ['Please Update the flat:', 'Please Update the flat:\nUpdate the flat: '],
])('a prepared text loses nothing of the draft %j', (typed, draft) => {
  writeChatDraft('open', typed);
  beginChatDraft('open', 'Update the flat: ');
  expect(readChatDraft('open')).toBe(draft);
});

it('a new beginning replaces one that was left as it was, but nothing that the reader has typed or attached', () => {
  const [bitcoin, car] = ['About my Bitcoin: ', 'About my Family car: '];
  const begin = (key: string, ...texts: string[]) => {
    for (const text of texts) beginChatDraft(key, text);
    return readChatDraft(key);
  };
  expect(begin('asked', bitcoin, car, bitcoin)).toBe(bitcoin);
  moveChatDraft('asked', 'next');
  expect(begin('next', car)).toBe(car);

  writeChatDraft('typed', 'I sold the boat');
  expect(begin('typed', bitcoin, car)).toBe(`I sold the boat\n${car}`);
  writeChatDraft('typed', `${bitcoin}what did it cost?`);
  expect(begin('typed', car)).toBe(`${bitcoin}what did it cost?\n${car}`);
  writeChatDraft('typed', `${bitcoin}\nwhat did it cost?`);
  expect(begin('typed', car)).toBe(`${bitcoin}\nwhat did it cost?\n${car}`);

  begin('attached', bitcoin);
  addStagedFiles('attached', [{ type: 'file', mediaType: 'image/png', url: 'data:image/png;base64,aGk=' }]);
  expect(begin('attached', car)).toBe(`${bitcoin}\n${car}`);
});

it('lets go of the draft that was written longest ago', () => {
  for (let index = 0; index < MAX_DRAFTS; index += 1) writeChatDraft(`chat ${index}`, 'text');
  writeChatDraft('chat 0', 'newer text');
  writeChatDraft('one more', 'text');
  expect(['chat 0', 'chat 1', 'chat 2'].map(readChatDraft)).toEqual(['newer text', '', 'text']);
});
