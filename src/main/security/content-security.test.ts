import { expect, it } from 'vitest';
import { buildCspPolicy, buildSupportCspPolicy } from './content-security.ts';

const POLICY =
  "default-src 'self'; script-src 'self'; style-src 'self' 'unsafe-inline'; img-src 'self' data: https:; font-src 'self'; connect-src 'self'; worker-src 'none'; object-src 'none'; base-uri 'self'; form-action 'self'; frame-src 'none'; frame-ancestors 'none'";
const crisp = { websiteId: 'site' };

const changedDirectives = (policy: string) =>
  policy.split('; ').filter((directive) => !POLICY.split('; ').includes(directive));

it('names no outside origin unless a live chat is configured and switched on', () => {
  expect(buildCspPolicy({ isDev: false })).toBe(POLICY);
  expect(buildSupportCspPolicy({ isDev: false, support: { crisp: { websiteId: '' } } })).toBe(POLICY);
  expect(buildSupportCspPolicy({ isDev: false, support: { crisp }, supportChat: false })).toBe(POLICY);
});

it('lets the development server in, but never evaluated code', () => {
  expect(changedDirectives(buildCspPolicy({ isDev: true }))).toEqual([
    "script-src 'self' 'unsafe-inline'",
    "img-src 'self' data: https: http://localhost:* http://127.0.0.1:*",
    "connect-src 'self' ws://localhost:* http://localhost:*",
  ]);
});

it('adds only the origin of a Chatwoot installation', () => {
  const chatwoot = { baseUrl: 'https://help.example:8443/inbox', websiteToken: 'token' };
  expect(changedDirectives(buildSupportCspPolicy({ isDev: false, support: { chatwoot } }))).toEqual([
    "script-src 'self' https://help.example:8443",
    "connect-src 'self' https://help.example:8443 wss://help.example:8443",
    'frame-src https://help.example:8443',
  ]);
});

it('gives Crisp its workers, its media and its frames', () => {
  expect(buildSupportCspPolicy({ isDev: false, support: { crisp } })).toContain(
    "worker-src blob: https://*.crisp.chat; object-src 'none'; base-uri 'self'; form-action 'self'; media-src 'self' https://*.crisp.chat; frame-src https://*.crisp.chat https://*.crisp.help;",
  );
});
