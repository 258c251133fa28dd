import { resolve } from 'node:path';
import { expect, it } from 'vitest';
import { deepLinkFromArgv, parseDeepLink } from './deep-link.ts';
import { protocolClientPlan } from './protocol-client.ts';

it.each([
  ['orvelle://settings/integrations?complete=x1', '/settings/integrations?complete=x1'],
  ['orvelle:///holdings/h7?record=1', '/holdings/h7?record=1'],
  ['orvelle:chat', '/chat'],
  ['ORVELLE://chat?#top', '/chat'],
  ['orvelle://ada:secret@Settings:8080/Billing', '/Settings/Billing'],
  ['orvelle:////elsewhere.example', '/elsewhere.example'],
  ['orvelle://', '/'],
  ['otherapp://chat', null],
  ['--no-sandbox', null],
])('%s leads to %s', (link, route) => {
  expect(parseDeepLink(link, 'orvelle')).toBe(route);
});

it('takes the first link among the arguments', () => {
  expect(deepLinkFromArgv(['C:\\Orvelle.exe', '--flag', 'orvelle://a', 'orvelle://b'], 'orvelle')).toBe('/a');
});

it.each([
  ['darwin', false, ['shell'], { kind: 'register' }],
  ['darwin', true, ['shell', 'main.cjs'], { kind: 'withdraw' }],
  ['win32', true, ['shell'], { kind: 'register' }],
  ['linux', true, ['shell', 'main.cjs'], { kind: 'register', path: '/shell', args: [resolve('main.cjs')] }],
  [
    'win32',
    true,
    ['shell', '.', '--user-data-dir=.data', 'orvelle://chat'],
    { kind: 'register', path: '/shell', args: [resolve('.'), `--user-data-dir=${resolve('.data')}`] },
  ],
] as const)('claims the scheme on %s, unpackaged %s, with %j', (platform, defaultApp, argv, expected) => {
  expect(protocolClientPlan({ platform, defaultApp, argv, execPath: '/shell' })).toEqual(expected);
});
