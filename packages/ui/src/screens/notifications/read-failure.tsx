import type { Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { Button } from '../../components/ui/button.tsx';
import { FailureCard } from '../../components/ui/failure-card.tsx';

interface ReadFailureProps {
  translator: Translator;
  title: string;
  onRetry(): void;
}

export function ReadFailure({ translator: { t }, title, onRetry }: ReadFailureProps) {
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
