import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';

/** `isRetrying`: a read has failed and is being asked again, which may go on for long. */
export function GateLoading({ isRetrying = false }: { isRetrying?: boolean }) {
  const t = useTranslations('app');
  return (
    <main className="fixed inset-0 grid place-items-center bg-sidebar">
      <div role="status" className="relative w-80 text-center text-muted-foreground">
        <p>{t('loading')}</p>
        {isRetrying && <p className="absolute mt-2 w-full text-balance">{t('loading_retry')}</p>}
      </div>
    </main>
  );
}
