import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { FailureCard } from '../../ui/failure-card.tsx';
import { TryAgainButton } from '../../ui/try-again-button.tsx';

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
        <TryAgainButton variant="secondary" loading={isRetrying} onClick={() => onRetry()}>
          {t('wealth.dashboard.error_retry')}
        </TryAgainButton>
      }
    />
  );
}
