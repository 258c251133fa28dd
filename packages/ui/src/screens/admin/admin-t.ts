import { groupText, type Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';

/** The console's texts for a plain function, such as a factory of columns. A component calls `useTranslations`. */
export const adminT = (translator: Translator) => groupText(translator, 'screens.admin');
