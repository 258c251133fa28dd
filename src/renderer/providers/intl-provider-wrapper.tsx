import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { TranslatorContext } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { ReactNode } from 'react';
import { IntlProvider } from 'use-intl';
import { useAppTranslator } from '../hooks/use-app-translator.ts';
import { fallbackMessage, getMessages } from '../lib/messages.ts';

export function IntlProviderWrapper({ children }: { children?: ReactNode }) {
  const { locale } = useLocale();
  return (
    <IntlProvider locale={locale} messages={getMessages(locale)} getMessageFallback={fallbackMessage}>
      <AppTranslator>{children}</AppTranslator>
    </IntlProvider>
  );
}

function AppTranslator({ children }: { children?: ReactNode }) {
  return <TranslatorContext value={useAppTranslator()}>{children}</TranslatorContext>;
}
