import { groupText, type Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';

export const securityText = (translator: Translator) => groupText(translator, 'screens.security');
