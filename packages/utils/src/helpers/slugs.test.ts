import { expect, it } from 'vitest';
import { personalSlug, randomSlug, slugifyName } from './slugs.ts';

it.each([
  ['a1b2-c3', 'personal-a1b2-c3'],
  ['User_42', 'personal-user42-c6f0f1d1'],
  ['ABC', 'personal-abc-5c842f6b'],
  ['AbC', 'personal-abc-9cd2b30b'],
])('finds the workspace of user %s under %s, as the service does', (userId, slug) => {
  expect(personalSlug(userId)).toBe(slug);
});

it.each([
  ['My App!', '-', 'my-app'],
  ['  Hello, World  ', '_', 'hello_world'],
  ['!!!', '-', ''],
] as const)('turns %j with %s into %j', (name, separator, slug) => {
  expect(slugifyName(name, separator)).toBe(slug);
});

it('draws a slug for a new workspace', () => {
  expect(randomSlug()).toMatch(/^org-[0-9a-f]{12}$/);
});
