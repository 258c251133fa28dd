import { expect, it } from 'vitest';
import { settleWrite } from './settle-write.ts';

const answers = (status: number) => async () => new Response(null, { status });
const refuses = (status: number) => async () => ({ error: { status, message: 'Not today' } });
const isLost = () => Promise.reject(new Error('offline'));
const unreadable = isLost;
const made = async () => true;
const notMade = async () => false;

it.each([
  ['a success', answers(200), isLost, { outcome: 'ok' }],
  ['a refusal, also of what is already so', answers(409), made, { outcome: 'failed' }],
  ['a refusal in words', refuses(400), unreadable, { outcome: 'failed', message: 'Not today' }],
  ['a repeated deletion', answers(404), made, { outcome: 'ok' }],
  ['"no such thing"', refuses(404), unreadable, { outcome: 'failed', message: 'Not today' }],
  ['a lost answer', isLost, made, { outcome: 'ok' }],
  ['a request that never arrived', isLost, notMade, { outcome: 'failed' }],
  ['a fault after the work', refuses(500), made, { outcome: 'ok' }],
  ['a fault before it', refuses(502), notMade, { outcome: 'failed' }],
  ['a lost answer while nothing can be read', isLost, unreadable, { outcome: 'in-doubt' }],
  ['a lost answer that no read tells of', isLost, null, { outcome: 'in-doubt' }],
])('judges %s', async (_, send, isDone, result) => {
  expect(await settleWrite(send, isDone)).toEqual(result);
});
