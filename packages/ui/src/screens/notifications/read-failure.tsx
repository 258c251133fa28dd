import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { Button } from '../../components/ui/button.tsx';
import { FailureCard } from '../../components/ui/failure-card.tsx';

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
        <Button variant="secondary" onClick={() => onRetry()}>
          {t('screens.notifications.retry')}
        </Button>
      }
    />
  );
}
