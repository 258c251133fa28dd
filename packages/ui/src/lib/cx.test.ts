import { expect, it } from 'vitest';
import { cx } from './cx.ts';

it.each([
  ['text-nav text-primary', 'text-nav text-primary'],
  ['text-sm text-prose', 'text-prose'],
  ['shadow-card shadow-popover', 'shadow-popover'],
  ['squircle rounded-full', 'rounded-full'],
  ['squircle-lg squircle', 'squircle'],
])('knows the theme’s own classes: %s gives %s', (classes, merged) => {
  expect(cx(classes)).toBe(merged);
});
