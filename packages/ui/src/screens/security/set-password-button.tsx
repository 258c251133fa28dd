import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { AuthSecurity } from '@orvelle/app-core/seams/auth-seam.ts';
import { useHostSeam } from '@orvelle/app-core/seams/seams.tsx';
import { canRequestSetPasswordHere, requestSetPassword } from '@orvelle/app-core/security/set-password.ts';
import { toast } from 'sonner';
import { Button } from '../../components/ui/button.tsx';
import { useWrite } from '../../hooks/use-write.ts';
import { WebSecurityButton } from './web-security-button.tsx';

const TOAST = { id: 'set-password-email' };

export interface SetPasswordProps {
  security: AuthSecurity;
  email?: string;
  /** Empty while no challenge has been solved. */
  captchaToken: string;
  onCaptchaUsed(): void;
}

export function SetPasswordButton({
  security,
  email,
  captchaToken,
  onCaptchaUsed,
  variant = 'default',
}: SetPasswordProps & { variant?: 'default' | 'outline' }) {
  const t = useTranslations('screens.security');
  const { turnstile } = useHostSeam().features;
  const { run, isBusy: isSending } = useWrite();

  async function send() {
    if (!email) return;
    const isSent = await requestSetPassword(security, email, captchaToken);
    onCaptchaUsed();
    if (isSent) toast.success(t('set_password.toasts.sent'), TOAST);
    else toast.error(t('set_password.toasts.failed'), TOAST);
  }

  if (!canRequestSetPasswordHere(turnstile)) {
    return <WebSecurityButton label={t('set_password.open_web_security')} />;
  }
  return (
    <Button variant={variant} loading={isSending} onClick={() => run(send)}>
      {t(isSending ? 'set_password.sending' : 'set_password.button')}
    </Button>
  );
}
