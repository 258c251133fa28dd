import { expect, it } from 'vitest';
import { englishTranslator } from '../i18n/english-translator.ts';
import { UPDATE_PERIODS, updatePeriodKey } from './update-periods.ts';

const { t } = englishTranslator;

it('words each period alike in the settings and on a holding, and no other number of days', () => {
  for (const { key, holdingKey } of UPDATE_PERIODS) expect(t(key)).toBe(t(holdingKey));
  expect(t(updatePeriodKey(90)!)).toBe('Every 3 months');
  expect(updatePeriodKey(14)).toBeUndefined();
});
