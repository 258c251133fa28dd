import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { FailureCard } from '../../components/ui/failure-card.tsx';
import { TryAgainButton } from '../../components/ui/try-again-button.tsx';

interface ReadFailureProps {
  title: string;
  onRetry(): void;
}

export function ReadFailure({ title, onRetry }: ReadFailureProps) {
  const t = useTranslations();
  return (
    <FailureCard
      title={title}
      description={t('screens.notifications.load_failed_hint')}
      action={
        <TryAgainButton variant="secondary" onClick={() => onRetry()}>
          {t('screens.notifications.retry')}
        </TryAgainButton>
      }
    />
  );
}
