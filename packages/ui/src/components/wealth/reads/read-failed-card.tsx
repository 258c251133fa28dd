import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { Button } from '../../ui/button.tsx';
import { FailureCard } from '../../ui/failure-card.tsx';

/** Stands for a page whose read failed while this device knew no figures either. */
export function ReadFailedCard({ onRetry, isRetrying }: { onRetry: () => unknown; isRetrying: boolean }) {
  const t = useTranslations();
  return (
    <FailureCard
      title={t('wealth.dashboard.error_title')}
      description={t('wealth.dashboard.error_body')}
      action={
        <Button variant="secondary" loading={isRetrying} focusableWhenDisabled onClick={() => onRetry()}>
          {t('wealth.dashboard.error_retry')}
        </Button>
      }
    />
  );
}
