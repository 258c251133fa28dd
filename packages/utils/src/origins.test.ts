import { expect, it } from 'vitest';
import { committedOriginsFor, isLoopbackOrigin, pageReportingAllowed } from './origins.ts';

it.each([
  ['http://LOCALHOST:3000', true],
  ['https://app.localhost/path', true],
  ['http://127.8.9.10', true],
  ['http://[::1]:5173', true],
  ['http://localhost.evil.example', false],
  ['http://notlocalhost', false],
  ['http://127.0.0.1.evil.example', false],
  ['http://128.0.0.1', false],
  ['localhost', false],
])('%s is loopback: %s', (origin, expected) => {
  expect(isLoopbackOrigin(origin)).toBe(expected);
});

it('trusts loopback origins only in development', () => {
  const origins = ['http://localhost:3000', 'https://a.example'];
  expect(committedOriginsFor(origins, true)).toEqual(['https://a.example']);
  expect(committedOriginsFor(origins, false)).toEqual(origins);
});

it.each([
  ['https://a.example', { development: false }, true],
  ['http://localhost', { development: false, enableInDev: true }, false],
  ['https://a.example', { development: true }, false],
  ['http://localhost', { development: true, enableInDev: true }, true],
])('a page on %s with %j may report: %s', (origin, options, expected) => {
  expect(pageReportingAllowed(origin, options)).toBe(expected);
});
