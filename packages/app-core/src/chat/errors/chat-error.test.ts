import { expect, it } from 'vitest';
import { classifyChatError } from './chat-error.ts';
import { conflictingRunId, localDriveError } from './local-drive-errors.ts';

const credits = (shortfall: string | null) => ({ kind: 'insufficient_credits', shortfall });
const verbatim = (message: string) => ({ kind: 'verbatim', message });

it.each([
  ['{"error":"Insufficient credits","reason":"unknown"}', credits(null)],
  ['{"error":"You are out of credits","reason":"held"}', credits('held')],
  ['out of credits: runs are using the rest of your balance', credits('held')],
  ['Insufficient credits: have -1.5, need 2', credits('exhausted')],
  ['Insufficient credits: have 0.25, need 2', credits('call_too_large')],
  ['{"error":"Slow down","code":"too_many_runs","inFlight":3}', { kind: 'too_many_runs', inFlight: 3 }],
  ['Too many concurrent AI runs: 4', { kind: 'too_many_runs', inFlight: 4 }],
  ['Too many concurrent AI runs: some', verbatim('Too many concurrent AI runs: some')],
  ['Missing provider key', { kind: 'no_provider_key' }],
  ['AI is not enabled for this workspace', { kind: 'ai_disabled' }],
  ['\u001B[91mError:\u001B[0m {"name":"E","data":{"message":"No such model"}}', verbatim('No such model')],
  ['[1mMissing value[0m {a}', verbatim('Missing value {a}')],
  ['{"status":400,"error":{"message":" Bad key "}}', verbatim('Bad key')],
  ['{"status":400}', verbatim('{"status":400}')],
  ['{"error":"","message":"unread"}', { kind: 'generic' }],
  [' \u001B[0m', { kind: 'generic' }],
])('reads %j', (message, expected) => {
  expect(classifyChatError({ message })).toEqual(expected);
});

it.each([
  [409, '{"error":"busy","runId":"r1"}', 'r1'],
  [409, '{"error":"busy"}', null],
  [400, '{"error":"bad","runId":"r1"}', null],
  [404, '', null],
])('a %i with %s is held by the run %s', (status, body, expected) => {
  expect(conflictingRunId(localDriveError(status, body))).toBe(expected);
});
