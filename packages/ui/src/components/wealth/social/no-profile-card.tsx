import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { FailureCard } from '../../ui/failure-card.tsx';

export function NoProfileCard() {
  const t = useTranslations();
  return <FailureCard title={t('wealth.social.load_failed')} />;
}
