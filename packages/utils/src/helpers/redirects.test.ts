import { config } from '@orvelle/config/app-config.ts';
import { expect, it } from 'vitest';
import { isInAppPath, isValidRedirectUrl } from './redirects.ts';

const extraOrigins = ['https://partner.example/any/path', 'orvelle://', 'not an address'];

it.each(['/settings?tab=1', `${config.baseUrl}/a`, `${config.baseUrl}:443/a`, 'https://partner.example/b'])(
  'lets a redirect go to %s',
  (url) => {
    expect(isValidRedirectUrl(url, extraOrigins)).toBe(true);
  },
);

it.each([
  '',
  'relative/path',
  '//elsewhere.example',
  '/\\elsewhere.example',
  '/\n/elsewhere.example',
  'data:text/html,a',
  'javascript:alert(1)',
  'orvelle://chat',
  `blob:${config.baseUrl}/a`,
  `${config.baseUrl}@elsewhere.example`,
  `${config.baseUrl}.elsewhere.example`,
  ...config.origins,
])('refuses %j', (url) => {
  expect(isValidRedirectUrl(url, extraOrigins)).toBe(false);
});

it('follows in the application only a path of at most 512 characters', () => {
  const candidates = [
    '/'.padEnd(512, 'a'),
    '/'.padEnd(513, 'a'),
    `${config.baseUrl}/a`,
    '//elsewhere.example',
  ];
  expect(candidates.map(isInAppPath)).toEqual([true, false, false, false]);
});
