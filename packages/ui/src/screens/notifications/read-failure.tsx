import type { Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { TriangleAlert } from 'lucide-react';
import { Button } from '../../components/ui/button.tsx';
import { EmptyState } from '../../components/ui/empty-state.tsx';

interface ReadFailureProps {
  translator: Translator;
  title: string;
  onRetry(): void;
}

export function ReadFailure({ translator: { t }, title, onRetry }: ReadFailureProps) {
  return (
    <EmptyState
      role="alert"
      variant="card"
      tone="destructive"
      icon={TriangleAlert}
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
