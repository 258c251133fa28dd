import { FailureCard } from '../../ui/failure-card.tsx';
import { useTranslations } from '../i18n.ts';

export function NoProfileCard() {
  const t = useTranslations();
  return <FailureCard title={t('wealth.social.load_failed')} />;
}
