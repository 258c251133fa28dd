import { expect, it } from 'vitest';
import { chatNamespace } from './project-id.ts';

it.each([
  ['u1', null, 'u1'],
  ['u1', 'ABCdef123', 'u1-ABCdef123'],
  ['', 'ABCdef123', ''],
])('files the chats of %j in %j under %j', (userId, projectId, expected) => {
  expect(chatNamespace(userId, projectId)).toBe(expected);
});

it.each(['', 'abc12345', 'abc-12345', '../abc12345', 'abc12345\u212A', 'a'.repeat(65)])(
  'refuses the project %j, also before the person is known',
  (projectId) => {
    expect(() => chatNamespace('', projectId)).toThrow(`Invalid workspace project id: ${projectId}`);
  },
);
