import { useAutomationMinutes } from '@orvelle/app-core/billing/use-automation-minutes.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';

export function AutomationMinutesCard() {
  const t = useTranslations('screens.billing.automation_minutes');
  const minutes = useAutomationMinutes();
  if (!minutes) return null;
  const { usedMinutes: used, includedMinutes: included } = minutes;
  return (
    <section className="flex flex-col gap-1">
      <h2 className="text-muted-foreground">{t('title')}</h2>
      <p className="figures text-xl font-semibold">{included == null ? used : t('of', { used, included })}</p>
      <p className="text-muted-foreground">{t('description')}</p>
    </section>
  );
}
