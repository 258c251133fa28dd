import { expect, it } from 'vitest';
import { nextTheme, parseTheme, resolveTheme } from './use-theme-core.ts';

const two = { default: 'system', options: ['light', 'dark'] } as const;
const none = { default: 'dark', options: [] } as const;

it.each([
  ['dark', undefined, 'dark', 'system'],
  ['system', undefined, 'system', 'light'],
  ['Dark', undefined, 'system', 'light'],
  [null, undefined, 'system', 'light'],
  ['system', two, 'light', 'light'],
  ['dark', two, 'dark', 'light'],
  ['light', none, 'dark', 'dark'],
])('%j among %j reads as %s and leads to %s', (value, choices, parsed, next) => {
  expect([parseTheme(value, choices), nextTheme(value, choices)]).toEqual([parsed, next]);
});

it('follows the system only when asked to', () => {
  expect([resolveTheme('system', true), resolveTheme('system', false), resolveTheme('light', true)]).toEqual([
    'dark',
    'light',
    'light',
  ]);
});
