import { afterEach, expect, it } from 'vitest';
import {
  clearLastKnown,
  LAST_KNOWN_MAX_CHARACTERS,
  LAST_KNOWN_VERSION,
  lastKnownScope,
  readLastKnown,
  rememberLastKnown,
} from './last-known.ts';
import { browserWealthStorage } from './storage.ts';

const storage = browserWealthStorage();
const scope = lastKnownScope('nora', 'home:-');

afterEach(() => localStorage.clear());

it('restores figures only to the reader and the workspace they were read for', () => {
  rememberLastKnown(storage, 'portfolio', scope, { net: '1' });
  expect(readLastKnown(storage, 'portfolio', scope, 'any')).toEqual({
    body: { net: '1' },
    savedAt: expect.stringMatching(/Z$/),
  });
  expect(readLastKnown(storage, 'portfolio', lastKnownScope('jonas', 'home:-'), 'any')).toBeNull();
  expect(readLastKnown(storage, 'portfolio', lastKnownScope('nora', 'firm:-'), 'any')).toBeNull();
});

it('stores nothing while either is unsettled', () => {
  rememberLastKnown(storage, 'portfolio', lastKnownScope('', 'home:-'), {});
  rememberLastKnown(storage, 'portfolio', lastKnownScope('nora', null), {});
  expect(storage.keys()).toEqual([]);
});

const version = LAST_KNOWN_VERSION;
const savedAt = '2001-01-01T00:00:00.000Z';

const series = { points: [{ date: 'string', 'netWorth?': 'string' }] } as const;
const body = { points: [{ date: '2001-01-01', netWorth: null }] };

it.each([
  [JSON.stringify({ version, savedAt, body }), { savedAt, body }],
  [JSON.stringify({ version: 'older', savedAt, body }), null],
  [JSON.stringify({ version, savedAt, body: { points: [{ netWorth: null }] } }), null],
  [JSON.stringify({ version, savedAt, body: { points: [{ date: '2001-01-01', netWorth: 7 }] } }), null],
  [JSON.stringify({ version, savedAt, body: { error: 'upstream' } }), null],
  [JSON.stringify({ version, savedAt: 1, body }), null],
  ['7', null],
  ['{"version":', null],
])('reads the entry %s', (text, restored) => {
  storage.write('wealth.lastKnown.series.nora.home:-', text);
  expect(readLastKnown<typeof body>(storage, 'series', scope, series)).toEqual(restored);
});

it('keeps neither a book that would fill the store nor its outdated entry', () => {
  rememberLastKnown(storage, 'holdings.ACTIVE', scope, 'a small book');
  rememberLastKnown(storage, 'holdings.ACTIVE', scope, 'x'.repeat(LAST_KNOWN_MAX_CHARACTERS));
  expect(storage.keys()).toEqual([]);
});

it("sweeps every reader's figures, and leaves the choices of the device", () => {
  rememberLastKnown(storage, 'portfolio', scope, {});
  rememberLastKnown(storage, 'series', lastKnownScope('jonas', 'firm:-'), []);
  storage.write('wealth.range', '1Y');
  clearLastKnown(storage);
  expect(storage.keys()).toEqual(['wealth.range']);
});
