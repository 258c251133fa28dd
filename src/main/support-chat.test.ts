import { expect, it } from 'vitest';
import { parseSupportIdentity, supportChatAvailable, supportPageHash } from './support-chat.ts';

const crisp = { websiteId: 'site' };
const hash = 'a1'.repeat(32);

it.each([
  [{ isDev: false, support: {} }, false],
  [{ isDev: false, support: { crisp: { websiteId: '' } } }, false],
  [{ isDev: false, support: { crisp } }, true],
  [{ isDev: false, support: { crisp }, supportChat: false }, false],
  [{ isDev: true, support: { crisp } }, false],
  [{ isDev: true, support: { crisp, enableInDev: true } }, true],
])('with %j the chat is offered: %s', (input, expected) => {
  expect(supportChatAvailable(input)).toBe(expected);
});

it.each([
  [[], 'identity requires an object'],
  [{ id: '', email: null }, 'identity.id is required'],
  [{ id: 'u', email: null }, 'identity.email requires a string'],
  [{ id: 'u'.repeat(257) }, 'identity.id must be a short single-line string'],
  [{ id: 'u', name: 'two\nlines' }, 'identity.name must be a short single-line string'],
  [{ id: 'u', name: '\x7f' }, 'identity.name must be a short single-line string'],
  [{ id: 'u', identifierHash: hash.toUpperCase() }, 'identity.identifierHash must be a hex HMAC'],
  [{ id: 'u', identifierHash: `${hash}0` }, 'identity.identifierHash must be a hex HMAC'],
])('refuses the identity of case %#', (raw, message) => {
  expect(() => parseSupportIdentity(raw, 'identity')).toThrow(message);
});

it('hands the page the identity and nothing else', () => {
  const fragmentOf = (raw: unknown) => supportPageHash(parseSupportIdentity(raw, 'identity'));
  expect(fragmentOf({ identifierHash: hash, name: 'Zoë & Co', email: '', id: 'u+1', bearer: 'secret' })).toBe(
    `id=u%2B1&name=Zo%C3%AB+%26+Co&hash=${hash}`,
  );
  expect(fragmentOf(undefined)).toBe('');
});
