import type { ReactNode } from 'react';
import { englishTranslator } from './english-translator.ts';
import { LocaleContext } from './locale-context.ts';
import { TranslatorContext } from './use-translations.tsx';

const ENGLISH = { locale: 'en', locales: ['en'], setLocale() {} };

/**
 * Gives texts to what is mounted without the application: a test, or the kit page.
 * @internal The application itself never needs it.
 */
export const EnglishTexts = ({ children }: { children?: ReactNode }) => (
  <LocaleContext value={ENGLISH}>
    <TranslatorContext value={englishTranslator}>{children}</TranslatorContext>
  </LocaleContext>
);
