import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { act, cleanup, renderHook } from '@testing-library/react';
import type { ReactNode } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { activeLocaleMessage } from '../lib/messages.ts';
import { IntlProviderWrapper } from './intl-provider-wrapper.tsx';
import { getInitialLocale, LocaleProvider } from './locale-provider.tsx';

const wrapper = ({ children }: { children?: ReactNode }) => (
  <LocaleProvider>
    <IntlProviderWrapper>{children}</IntlProviderWrapper>
  </LocaleProvider>
);

afterEach(() => {
  cleanup();
  localStorage.clear();
  vi.restoreAllMocks();
});

it('speaks English when the stored locale is not offered, and stores only a valid choice', () => {
  localStorage.setItem('locale', 'de');
  expect(getInitialLocale(['en', 'de'])).toBe('de');
  expect(activeLocaleMessage('notifications.toast.view')).toBe('View');

  const { result } = renderHook(useLocale, { wrapper });
  act(() => result.current.setLocale('fr'));
  expect([result.current.locale, localStorage.getItem('locale')]).toEqual(['en', 'de']);
  act(() => result.current.setLocale('en'));
  expect(localStorage.getItem('locale')).toBe('en');
});

it('formats a text, and shows the path of a missing one without throwing', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const t = renderHook(() => useTranslations('app'), { wrapper }).result.current;
  expect(t('update_available', { version: '2.0' })).toBe('Update 2.0 is ready to install');
  // @ts-expect-error A key that no catalogue has does not compile.
  expect(t('no_such_text')).toBe('app.no_such_text');
});
