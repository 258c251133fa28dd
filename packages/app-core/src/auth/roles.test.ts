import { expect, it } from 'vitest';
import { isUserRole, resolveOrgRole } from './roles.ts';

const members = [
  { userId: 'ada', role: 'owner' },
  { userId: 'bob', role: 'superuser' },
];

it.each([
  [members, 'ada', 'owner'],
  [members, 'bob', 'member'],
  [members, 'stranger', 'member'],
  [members, undefined, 'member'],
  [[{ userId: null as never, role: 'owner' }], null, 'member'],
  [undefined, 'ada', 'member'],
])('grants no more than the list says (case %#)', (list, userId, role) => {
  expect(resolveOrgRole(list, userId)).toBe(role);
});

it('knows a platform role only as its exact text', () => {
  expect(['admin', 'ADMIN', ['admin'], null].map(isUserRole)).toEqual([true, false, false, false]);
});
