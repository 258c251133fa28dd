import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { EntranceCard } from '@orvelle/ui/components/app/entrance.tsx';
import { Logo } from '@orvelle/ui/components/app/logo.tsx';
import { Button } from '@orvelle/ui/components/ui/button.tsx';
import { FieldError } from '@orvelle/ui/components/ui/field.tsx';
import { clientConfig } from '../../lib/config.ts';
import { openInBrowser } from '../../lib/open-in-browser.ts';
import type { DeviceCode } from './device-sign-in.ts';
import { InterruptionNotice } from './interruption-notice.tsx';
import { type LoginState, useLogin } from './use-login.ts';

const BUTTON_LABELS = { idle: 'sign_in', starting: 'starting', error: 'retry' } as const;

export function Login() {
  const { state, start, cancel } = useLogin();
  return (
    <EntranceCard className="max-w-sm gap-8">
      <h1>
        <Logo
          name={clientConfig.productName}
          className="gap-2.5 text-xl tracking-[-0.015em] [&>svg]:size-7"
        />
      </h1>
      {state.phase === 'waiting' ? (
        <Waiting code={state} onCancel={cancel} />
      ) : (
        <Invitation state={state} onStart={start} />
      )}
    </EntranceCard>
  );
}

function Invitation({ state, onStart }: { state: Exclude<LoginState, DeviceCode>; onStart: () => void }) {
  const t = useTranslations('login');
  return (
    <>
      <div className="grid gap-3">
        {state.phase !== 'error' && <InterruptionNotice />}
        <p>{t('description')}</p>
        {state.phase === 'error' && <FieldError>{t(state.errorKey)}</FieldError>}
      </div>
      <Button
        autoFocus
        size="lg"
        data-testid="login-signin"
        loading={state.phase === 'starting'}
        onClick={onStart}
      >
        {t(BUTTON_LABELS[state.phase])}
      </Button>
    </>
  );
}

function Waiting({ code, onCancel }: { code: DeviceCode; onCancel: () => void }) {
  const t = useTranslations('login');
  return (
    <>
      <div role="status" className="grid gap-3">
        <p>{t('enter_code')}</p>
        <p
          data-testid="login-user-code"
          className="rounded-lg bg-muted py-4 text-center indent-[0.18em] font-mono text-2xl font-medium tracking-[0.18em] select-all"
        >
          {code.userCode}
        </p>
        <p className="flex items-center gap-2 text-muted-foreground">
          <span className="size-2 animate-pulse rounded-full bg-primary" />
          {t('waiting')}
        </p>
      </div>
      <div className="grid gap-2">
        <Button autoFocus variant="outline" onClick={() => openInBrowser(code.verificationUrl)}>
          {t('open_browser')}
        </Button>
        <Button variant="ghost" onClick={onCancel}>
          {t('cancel')}
        </Button>
      </div>
    </>
  );
}
