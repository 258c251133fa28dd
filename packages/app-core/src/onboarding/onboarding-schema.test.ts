import { expect, it } from 'vitest';
import { englishTranslator } from '../i18n/english-translator.ts';
import { tDynamic } from '../i18n/t-dynamic.ts';
import { BASE_CURRENCY_BY_COUNTRY, baseCurrencyForCountry, baseCurrencyOptions } from './base-currency.ts';
import { isFormReady, wealthOnboardingSchema } from './onboarding-schema.ts';

const filled = { name: 'Theo', country: 'DE', baseCurrency: 'EUR', birthYear: '', phone: '' };
const youngest = new Date().getUTCFullYear() - 13;
const BAD_YEAR = 'Enter a four-digit year, or leave it empty.';

it.each([
  [{ name: '   ' }, 'Please enter your name', false],
  [{ name: ' T ' }, 'Name must be at least 2 characters', false],
  [{ country: '' }, 'Please select your country', false],
  [{ baseCurrency: '' }, 'Please select your main currency', true],
  [{ birthYear: '1899' }, BAD_YEAR, true],
  [{ birthYear: String(youngest + 1) }, BAD_YEAR, true],
  [{ birthYear: '85' }, BAD_YEAR, true],
  [{ birthYear: '2e03' }, BAD_YEAR, true],
  [{ birthYear: ' 1900 ' }, undefined, true],
  [{ birthYear: '１９８０' }, undefined, true],
  [{ birthYear: String(youngest) }, undefined, true],
])('of %o says %s', (change, message, isReady) => {
  const values = { ...filled, ...change };
  const issue = wealthOnboardingSchema.safeParse(values).error?.issues[0];
  expect(issue && tDynamic(englishTranslator, issue.message)).toBe(message);
  expect(isFormReady(values)).toBe(isReady);
});

it('guesses only currencies that the picker offers', () => {
  const offered = baseCurrencyOptions().map(({ code }) => code);
  expect(offered).toEqual(expect.arrayContaining([...BASE_CURRENCY_BY_COUNTRY.values()]));
  expect(offered).not.toContain('BTC');
  expect(['de', 'LI', 'AR', ''].map(baseCurrencyForCountry)).toEqual(['EUR', 'CHF', 'USD', 'USD']);
});
