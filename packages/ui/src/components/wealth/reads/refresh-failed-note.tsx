import { Button } from '../../ui/button.tsx';
import { StaleFiguresNote } from '../figures/stale-figures-note.tsx';
import { useTranslations } from '../i18n.ts';

/** Stands above figures whose last read failed. */
export function RefreshFailedNote({ onRetry, isRetrying }: { onRetry: () => unknown; isRetrying: boolean }) {
  const t = useTranslations();
  return (
    <StaleFiguresNote
      className="mb-4"
      action={
        <Button
          variant="secondary"
          size="sm"
          loading={isRetrying}
          focusableWhenDisabled
          onClick={() => onRetry()}
        >
          {t('wealth.dashboard.error_retry')}
        </Button>
      }
    >
      {t('wealth.dashboard.refresh_failed')}
    </StaleFiguresNote>
  );
}
