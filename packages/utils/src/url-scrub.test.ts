import { expect, it } from 'vitest';
import { productEventProperties, safeString, scrubUrl } from './url-scrub.ts';

it.each([
  ['/a?Token=x&q=a b/c', '/a?Token=REDACTED&q=a+b%2Fc'],
  ['/a?token=x&b=1&token=y', '/a?token=REDACTED&b=1'],
  ['a/b?otp=1#top', 'a/b?otp=REDACTED#top'],
  ['https://a.example/Reset-Password/abc/next', 'https://a.example/Reset-Password/REDACTED/next'],
  ['/in?redirect=%2Fa%3Ftoken%3Dx', '/in?redirect=%2Fa%3Ftoken%3DREDACTED'],
  ['/in?redirect=%252Fa%253Ftoken%253Dx', '/in?redirect=%252Fa%253Ftoken%253DREDACTED'],
  ['https://a.example/#access_token=x&state=1', 'https://a.example/#access_token=REDACTED&state=1'],
  ['/index.html#/consent?code=x', '/index.html#/consent?code=REDACTED'],
  ['/index.html#/reset-password/abc', '/index.html#/reset-password/REDACTED'],
  ['/in?next=%2Fa%23id_token%3Dx', '/in?next=%2Fa%23id_token%3DREDACTED'],
])('redacts %s', (value, expected) => {
  expect(scrubUrl(value)).toBe(expected);
});

it.each([
  '/settings',
  'reset-password/abc',
  'HTTPS://A.example:443/x/../y?q=a%20b#top',
  '/a#tab=one two',
  '/a?',
  'https://[broken?token=x',
  '/a?next=%253f%25zz',
  'Is it due?',
])('leaves %s as the identical text', (value) => {
  expect(scrubUrl(value)).toBe(value);
});

it('follows three nested addresses and no fourth', () => {
  const nested = (levels: number): string =>
    levels === 0 ? '/a?token=secret' : `/a?next=${encodeURIComponent(nested(levels - 1))}`;
  expect(scrubUrl(nested(3))).not.toContain('secret');
  expect(scrubUrl(nested(4))).toBe(nested(4));
});

it('replaces what is too long or may be an e-mail address', () => {
  const longest = 'a'.repeat(200);
  expect([longest, `${longest}a`, 'ada@home'].map(safeString)).toEqual([longest, 'REDACTED', 'REDACTED']);
});

it('cleans the properties of an event and names the platform itself', () => {
  const properties = { path: '/a?code=1', count: 0, isNew: false, absent: undefined, platform: 'web' };
  expect(productEventProperties('desktop', properties)).toStrictEqual({
    path: '/a?code=REDACTED',
    count: 0,
    isNew: false,
    platform: 'desktop',
  });
  expect(productEventProperties('desktop')).toEqual({ platform: 'desktop' });
});
