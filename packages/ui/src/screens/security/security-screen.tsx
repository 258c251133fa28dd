import { settleWrite } from '@orvelle/app-core/api/settle-write.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useAuthSeam, useAuthSecurity, useHostSeam, useModals } from '@orvelle/app-core/seams/seams.tsx';
import { readSessions, remainingSessions } from '@orvelle/app-core/security/device-sessions.ts';
import { useHasPassword } from '@orvelle/app-core/security/use-has-password.ts';
import { type ReactNode, useState } from 'react';
import { PageContent, PageHeader } from '../../components/ui/page.tsx';
import { cx } from '../../lib/cx.ts';
import { PasskeysCard } from './passkeys-card.tsx';
import { PasswordCard } from './password-card.tsx';
import { SessionsCard } from './sessions-card.tsx';
import { SetPasswordButton } from './set-password-button.tsx';
import { BackupCodesCard, TwoFactorCard } from './two-factor-card.tsx';

interface SecurityScreenProps {
  /** The application's captcha widget, which starts afresh whenever `resetKey` changes. */
  renderCaptcha?(slot: { onVerified(token: string): void; resetKey: number }): ReactNode;
  /** What the application puts above everything else. */
  children?: ReactNode;
}

export function SecurityScreen({ renderCaptcha, children }: SecurityScreenProps) {
  const t = useTranslations('screens.security');
  const { chromeDrawsTitle } = useHostSeam();
  const { user, sessionToken, refresh } = useAuthSeam().useSession();
  const security = useAuthSecurity();
  const modals = useModals();
  const hasPassword = useHasPassword();
  const { slot, ...captcha } = useCaptcha();
  const isTwoFactorOn = user?.twoFactorEnabled === true;
  // The password form is as tall as two cards. Without backup codes, the passkeys take
  // the second place beside it.
  const isPasskeysBesideForm = hasPassword !== false && !isTwoFactorOn;
  const setPassword = { security, email: user?.email, ...captcha };

  const revokeSession = (token: string) =>
    settleWrite(
      () => security.revokeSession({ token }),
      async () => (await remainingSessions(security)).every((session) => session.token !== token),
    );

  return (
    <PageContent width="narrow" className="@container flex flex-col gap-6">
      {children}
      {!chromeDrawsTitle && <PageHeader title={t('title')} />}
      <div className="grid grid-cols-1 gap-6 @min-[720px]:grid-cols-2">
        <PasswordCard
          {...setPassword}
          hasPassword={hasPassword}
          captcha={renderCaptcha?.(slot)}
          refreshSession={refresh}
          className={cx((isTwoFactorOn || isPasskeysBesideForm) && '@min-[720px]:row-span-2')}
        />
        <TwoFactorCard
          isEnabled={isTwoFactorOn}
          hasPassword={hasPassword}
          setPasswordAction={<SetPasswordButton {...setPassword} variant="outline" />}
        />
        {isTwoFactorOn && <BackupCodesCard />}
        <PasskeysCard passkey={security.passkey} className={cx(!isPasskeysBesideForm && 'col-span-full')} />
        <SessionsCard
          currentSessionToken={sessionToken ?? ''}
          readSessions={() => security.listSessions().then(readSessions)}
          onRevoke={revokeSession}
          onRevokeOthers={(onRevokedAction) => modals.open('revoke-sessions', { onRevokedAction })}
          className="col-span-full"
        />
      </div>
    </PageContent>
  );
}

/** A solved challenge is good for one request, whichever of the two buttons sends it. */
function useCaptcha() {
  const [captchaToken, setCaptchaToken] = useState('');
  const [resetKey, setResetKey] = useState(0);
  function onCaptchaUsed() {
    setCaptchaToken('');
    setResetKey((key) => key + 1);
  }
  return { captchaToken, onCaptchaUsed, slot: { onVerified: setCaptchaToken, resetKey } };
}
