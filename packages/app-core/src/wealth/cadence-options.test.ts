import { expect, it } from 'vitest';
import { englishTranslator } from '../i18n/english-translator.ts';
import { cadenceOptions } from './cadence-options.ts';

it.each([
  ['class', 45, 'FUND', 'Default (45 days)', ['Default (45 days)']],
  ['holding', 30, 'VEHICLE', 'Monthly', ['Default (365 days)']],
  ['holding', 14, 'FUND', 'Every 14 days', ['Every 14 days', 'Default (30 days)']],
  ['holding', 1, 'NEWER_CLASS', 'Every day', ['Every day', 'Default (1 days)']],
])('a period from the %s of %i days on a %s', (source, updateEveryDays, superclass, chosen, afterNamed) => {
  const { options, selected } = cadenceOptions({ source, updateEveryDays }, superclass, englishTranslator.t);
  expect(selected.label).toBe(chosen);
  expect(options.slice(5).map(({ label }) => label)).toEqual(afterNamed);
});
