import { expect, it, vi } from 'vitest';
import type { SignedInUser } from './auth-context.ts';
import { resolveSessionAnswer } from './session-answer.ts';

const user = { id: 'nora' } as SignedInUser;
const signedOut = { known: true, user: null };
const unknown = { known: false };
const refused = (status: number) => async () => ({ data: null, error: { status } });

it.each([
  ['a user', async () => ({ data: { user }, error: null }), { known: true, user }],
  ['no session', async () => ({ data: null, error: null }), signedOut],
  ['401', refused(401), signedOut],
  ['403', refused(403), signedOut],
  ['404', refused(404), unknown],
  ['429', refused(429), unknown],
  ['500', refused(500), unknown],
  ['a broken connection', () => Promise.reject(new TypeError('fetch failed')), unknown],
])('judges %s', async (_, getSession, expected) => {
  expect(await resolveSessionAnswer({ readToken: () => 'bearer', getSession })).toEqual(expected);
});

it('is signed out without a bearer, and asks nobody', async () => {
  const getSession = vi.fn();
  expect(await resolveSessionAnswer({ readToken: () => null, getSession })).toEqual(signedOut);
  expect(getSession).not.toHaveBeenCalled();
});
