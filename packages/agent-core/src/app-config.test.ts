import { expect, it } from 'vitest';
import { parseLocalAppConfig } from './app-config.ts';

const parse = (fields: object) =>
  parseLocalAppConfig(JSON.stringify({ productId: 'agent', productName: 'Orvelle', ...fields }), 'a test');

it('reads absent flags as off and lets further keys pass', () => {
  expect(parse({ later: 1 })).toMatchObject({ projectScoped: false, projectsEnabled: false });
});

it.each([
  ['productId', '../up'],
  ['productName', undefined],
  ['projectsEnabled', 'true'],
  ['maxChatsPerAgent', 0],
  ['instructions', ['Be brief.']],
])('refuses %s %j by name', (name, value) => {
  expect(() => parse({ [name]: value })).toThrow(`the app config (a test): ${name} must be`);
});
