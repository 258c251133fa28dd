// Saved as they are clicked: a consent must not wait in a form that may be left.
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useAnalyticsSeam, useConsentSeam } from '@orvelle/app-core/seams/seams.tsx';
import { config } from '@orvelle/config/app-config.ts';
import { useId } from 'react';
import { toast } from 'sonner';
import { Checkbox } from '../../components/ui/checkbox.tsx';
import { FieldDescription, FieldLabel } from '../../components/ui/field.tsx';
import { useStoredField } from '../../hooks/use-stored-field.ts';
import { useWrite } from '../../hooks/use-write.ts';
import type { ProfileSession } from './use-profile-form.ts';
import { useProfileWrites } from './use-profile-writes.ts';

const serverAnalyticsConfigured = Boolean(
  config.analytics.posthog?.publicKey || config.observability.posthog?.publicKey,
);

export function MarketingChoice({ user, refresh }: ProfileSession) {
  const t = useTranslations('screens.profile');
  const { setMarketing } = useProfileWrites(user.id);
  const { track } = useAnalyticsSeam();

  async function saveMarketing(optIn: boolean) {
    const isSaved = !(await setMarketing(optIn));
    if (isSaved) track(optIn ? 'newsletter_subscribed' : 'newsletter_unsubscribed');
    return isSaved;
  }

  return (
    <Choice
      label={t('marketing_label')}
      description={t('marketing_description')}
      success={t('toasts.preferences_updated')}
      stored={user.marketingOptIn ?? true}
      save={saveMarketing}
      refresh={refresh}
    />
  );
}

export function AnalyticsChoice({ user, refresh }: ProfileSession) {
  const t = useTranslations('screens.profile');
  const { updateUser } = useProfileWrites(user.id);
  const consent = useConsentSeam().useConsent();
  if (!consent.needsBanner && !serverAnalyticsConfigured) return null;

  async function saveAnalytics(isAllowed: boolean) {
    consent.setGranted(isAllowed);
    return !(await updateUser({ analyticsOptOut: !isAllowed }));
  }

  return (
    <Choice
      label={t('analytics_label')}
      description={t('analytics_description')}
      success={t('toasts.analytics_updated')}
      stored={user.analyticsOptOut !== true}
      isWithheld={!consent.granted}
      save={saveAnalytics}
      refresh={refresh}
    />
  );
}

interface ChoiceProps extends Record<'label' | 'description' | 'success', string> {
  stored: boolean;
  /** This device says no, whatever the account says. */
  isWithheld?: boolean;
  /** Answers whether the service took it. */
  save(isOn: boolean): Promise<boolean>;
  refresh(): Promise<void>;
}

function Choice({ label, description, success, stored, isWithheld, save, refresh }: ChoiceProps) {
  const t = useTranslations('screens.profile');
  const id = useId();
  const [isOn, setIsOn] = useStoredField(stored);
  const { run, isBusy } = useWrite();

  const change = (next: boolean) =>
    run(async () => {
      setIsOn(next);
      if (!(await save(next))) {
        setIsOn(isOn);
        return void toast.error(t('toasts.update_failed'));
      }
      await refresh();
      toast.success(success);
    });

  return (
    <div className="grid grid-cols-[auto_1fr] items-center gap-x-3 gap-y-1">
      {/* Read-only, since a disabled box would drop the keyboard's place. */}
      <Checkbox
        id={id}
        aria-describedby={`${id}-hint`}
        checked={isOn && !isWithheld}
        readOnly={isBusy}
        onCheckedChange={change}
      />
      <FieldLabel htmlFor={id}>{label}</FieldLabel>
      <FieldDescription id={`${id}-hint`} className="col-start-2">
        {description}
      </FieldDescription>
    </div>
  );
}
