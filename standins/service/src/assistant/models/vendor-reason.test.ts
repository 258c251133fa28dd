import { expect, it } from 'vitest';
import { reasonOf } from './vendor-reason.ts';

const KEY = 'sk-made-up-0123456789';

it.each([
  ['{"error":{"message":"Too long","type":"x"}}', ': “Too long”'],
  ['[{"error":{"code":400,"message":"No such field"}}]', ': “No such field”'],
  ['{"error":"model not found"}', ': “model not found”'],
  ['{"detail":[{"loc":["body"],"msg":"Extra field"}]}', ': “Extra field”'],
  [
    '{"error":{"message":"Provider returned error","metadata":{"raw":"{\\"error\\":{\\"message\\":\\"Not signed\\"}}"}}}',
    ': “Not signed”',
  ],
  ['Say “please”', ': “Say "please"”'],
  ['<html>Bad gateway</html>', ''],
  ['{}', ''],
  ['', ''],
  [`{"error":{"message":"Key ${KEY}, or Bearer:${KEY}"}}`, ': “Key ••• or •••”'],
  ['{"message":"Incorrect key sk-made-up-****6789 or made-up-0123."}', ': “Incorrect key ••• or •••”'],
])('reads from %s the reason%s', (body, reason) => {
  expect(reasonOf(body, KEY)).toBe(reason);
});

it('blanks a short key only where it stands alone', () => {
  expect(reasonOf('The key "none" is nonexistent', 'none')).toBe(': “The key ••• is nonexistent”');
});
