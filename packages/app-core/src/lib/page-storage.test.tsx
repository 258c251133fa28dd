import { afterEach, expect, it } from 'vitest';
import { forgivingStorage, pageStorage, readStoredJson, writeStoredJson } from './page-storage.ts';

const isNumber = (value: unknown) => typeof value === 'number';
const refuse = () => {
  throw new Error('denied');
};

afterEach(() => {
  localStorage.clear();
});

it('reads back what it wrote, until that is removed', () => {
  writeStoredJson('width', 0);
  expect(readStoredJson('width', isNumber, 420)).toBe(0);
  pageStorage.removeItem('width');
  expect(readStoredJson('width', isNumber, 420)).toBe(420);
});

it.each(['', '{"half', '"wide"', 'null'])('answers the default for a stored %j', (text) => {
  localStorage.setItem('width', text);
  expect(readStoredJson('width', isNumber, 420)).toBe(420);
});

it.each([
  ['is missing', () => undefined],
  ['cannot be reached', refuse],
  ['refuses', () => ({ getItem: refuse, setItem: refuse, removeItem: refuse })],
])('never throws when the storage %s', (_, lookUp) => {
  const storage = forgivingStorage(lookUp);
  storage.setItem('width', '1');
  storage.removeItem('other');
  expect(storage.getItem('width')).toBeNull();
});
