import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useHostSeam } from '@orvelle/app-core/seams/seams.tsx';
import { canRequestSetPasswordHere } from '@orvelle/app-core/security/set-password.ts';
import type { ReactNode } from 'react';
import { ActionRow, SectionCard } from '../_shared/section-card.tsx';
import { PasswordChangeForm } from './password-change-form.tsx';
import { SetPasswordButton, type SetPasswordProps } from './set-password-button.tsx';

interface PasswordCardProps extends SetPasswordProps {
  hasPassword: boolean | null;
  captcha?: ReactNode;
  refreshSession(): Promise<void>;
  className?: string;
}

export function PasswordCard({
  hasPassword,
  captcha,
  refreshSession,
  className,
  ...request
}: PasswordCardProps) {
  const { security } = request;
  const t = useTranslations('screens.security');
  const canRequestHere = canRequestSetPasswordHere(useHostSeam().features.turnstile);
  return (
    <SectionCard title={t('password.title')} className={className}>
      {hasPassword === false ? (
        <>
          <ActionRow action={<SetPasswordButton {...request} />}>
            <p className="text-muted-foreground">
              {t('set_password.description')} {!canRequestHere && t('set_password.no_password_description')}
            </p>
          </ActionRow>
          {canRequestHere && captcha}
        </>
      ) : (
        <PasswordChangeForm security={security} refreshSession={refreshSession} />
      )}
    </SectionCard>
  );
}
