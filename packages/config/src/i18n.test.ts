import { expect, it } from 'vitest';
import { localeName } from './i18n.ts';

it('names a language that the registry lacks by its code, whatever that is', () => {
  expect(['en', 'xx', 'constructor'].map(localeName)).toEqual(['English', 'XX', 'CONSTRUCTOR']);
});
