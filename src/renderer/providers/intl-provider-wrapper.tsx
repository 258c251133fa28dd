import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import type { ReactNode } from 'react';
import { IntlProvider } from 'use-intl';
import { fallbackMessage, getMessages } from '../lib/messages.ts';

export function IntlProviderWrapper({ children }: { children?: ReactNode }) {
  const { locale } = useLocale();
  return (
    <IntlProvider locale={locale} messages={getMessages(locale)} getMessageFallback={fallbackMessage}>
      {children}
    </IntlProvider>
  );
}
