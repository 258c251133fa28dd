import { useTranslations } from 'use-intl';

export function GateLoading() {
  const t = useTranslations('app');
  return (
    <main className="fixed inset-0 grid place-items-center bg-sidebar">
      <p role="status" className="text-muted-foreground">
        {t('loading')}
      </p>
    </main>
  );
}
