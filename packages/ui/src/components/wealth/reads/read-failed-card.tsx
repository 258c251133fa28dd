import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { Button } from '../../ui/button.tsx';
import { FailureCard } from '../../ui/failure-card.tsx';

interface ReadFailedCardProps {
  title?: string;
  onRetry(): unknown;
  isRetrying: boolean;
}

/** Stands for a page whose read failed while this device knew no figures either. */
export function ReadFailedCard({ title, onRetry, isRetrying }: ReadFailedCardProps) {
  const t = useTranslations();
  return (
    <FailureCard
      title={title ?? t('wealth.dashboard.error_title')}
      description={t('wealth.dashboard.error_body')}
      action={
        <Button variant="secondary" loading={isRetrying} onClick={() => onRetry()}>
          {t('wealth.dashboard.error_retry')}
        </Button>
      }
    />
  );
}
