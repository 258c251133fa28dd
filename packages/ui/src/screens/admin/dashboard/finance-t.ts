import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';

export const useFinanceT = () => useTranslations('screens.admin.dashboard');
