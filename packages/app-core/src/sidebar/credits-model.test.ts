import { expect, it } from 'vitest';
import { creditsDisplayModel, hasCredits, planCreditsReset } from './credits-model.ts';

const END = '2026-09-04T23:30:00Z';

it.each([
  [12.345678, END, 12.35],
  [149.960378, Date.parse(END), 149.96],
  [0.005, new Date(END), 0.01],
  [0.004, END, null],
  [-3, END, null],
  [null, END, null],
  [Infinity, END, null],
  [Number.NaN, END, null],
  [5, null, null],
  [5, 'soon', null],
])('of %s credits until %s, %s are said to reset', (planCredits, planExpiresAt, count) => {
  expect(planCreditsReset({ planCredits, planExpiresAt })).toEqual(count && { count, date: new Date(END) });
});

it.each([
  ['ok', 'text-primary', null, 'secondary'],
  ['low', 'text-foreground', 'sidebar.credits_low', 'secondary'],
  ['empty', 'text-foreground', 'sidebar.credits_empty', 'default'],
  ['debt', 'text-foreground', 'sidebar.credits_debt', 'default'],
] as const)('a balance that is %s', (tone, toneClass, hintKey, buttonVariant) => {
  expect(creditsDisplayModel(tone)).toEqual({ toneClass, hintKey, buttonVariant });
});

it.each([
  [null, 0, true],
  [null, 1, false],
  [5, 5, true],
])('a balance of %s covers %s: %s', (credits, amount, covers) => {
  expect(hasCredits(credits, amount)).toBe(covers);
});
