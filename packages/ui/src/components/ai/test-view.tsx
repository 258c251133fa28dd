import { englishTranslator } from '@orvelle/app-core/i18n/english-translator.ts';
import { TranslatorContext } from '@orvelle/app-core/i18n/use-translations.tsx';
import { cleanup, render } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import type { ReactElement, ReactNode } from 'react';
import { onTestFinished } from 'vitest';

const wrapper = ({ children }: { children?: ReactNode }) => (
  <TranslatorContext value={englishTranslator}>{children}</TranslatorContext>
);

/** A piece of the chat on its own, in English, until the test ends. */
export function show(piece: ReactElement) {
  onTestFinished(cleanup);
  return { ...render(piece, { wrapper }), user: userEvent.setup() };
}
