export interface LocaleInfo {
  /** The language's name in that language. */
  readonly name: string;
  readonly iso: string;
  readonly dir: 'ltr' | 'rtl';
}

const locales: Readonly<Record<string, LocaleInfo>> = {
  en: { name: 'English', iso: 'en-US', dir: 'ltr' },
};

export const i18nConfig = { locales, defaultLocale: 'en', localeCookieName: 'user-locale' } as const;
