import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { NoteRetryButton, StaleFiguresNote } from '../figures/stale-figures-note.tsx';

/** Stands above figures whose last read failed. */
export function RefreshFailedNote({ onRetry, isRetrying }: { onRetry: () => unknown; isRetrying: boolean }) {
  const t = useTranslations();
  return (
    <StaleFiguresNote
      className="mb-4"
      action={
        <NoteRetryButton
          label={t('wealth.dashboard.error_retry')}
          onRetry={onRetry}
          isRetrying={isRetrying}
        />
      }
    >
      {t('wealth.dashboard.refresh_failed')}
    </StaleFiguresNote>
  );
}
