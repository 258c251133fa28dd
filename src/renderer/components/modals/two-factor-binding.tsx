import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { useLatestRef } from '@orvelle/app-core/hooks/use-latest-ref.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useModal, useModalControls } from '@orvelle/app-core/modals/modal-context.ts';
import {
  readBackupCodes,
  readTwoFactorAck,
  readTwoFactorEnrollment,
  type TwoFactorFailure,
  type TwoFactorMode,
  type TwoFactorOutcome,
} from '@orvelle/app-core/security/two-factor.ts';
import { warnOfLostAnswer } from '@orvelle/ui/screens/security/lost-answer.ts';
import { TwoFactorModal as SharedModal } from '@orvelle/ui/screens/security/two-factor/two-factor-modal.tsx';
import { useState } from 'react';
import {
  disableTwoFactor,
  regenerateBackupCodes,
  startTwoFactorEnrollment,
  totpQrDataUrl,
  verifyTwoFactorCode,
} from '../../lib/account-security.ts';
import { twoFactorLabels } from './two-factor-labels.ts';

const OPERATIONS: Record<TwoFactorMode, (password: string) => Promise<TwoFactorOutcome>> = {
  enable: (password) => startTwoFactorEnrollment(password).then(readTwoFactorEnrollment),
  disable: (password) => disableTwoFactor(password).then(readTwoFactorAck),
  'backup-codes': (password) => regenerateBackupCodes(password).then(readBackupCodes),
};

export function TwoFactorModal() {
  const { isOpen, data, close } = useModal('two-factor');
  const { open, openNext } = useModalControls();
  const { refresh } = useAuth();
  const isOpenNow = useLatestRef(isOpen);
  const t = useTranslations('screens.security');
  // `data` is null as soon as the dialog closes. Its words must not change while it fades.
  const [mode, setMode] = useState<TwoFactorMode>('enable');
  const askedMode = data?.mode ?? 'enable';
  if (isOpen && mode !== askedMode) setMode(askedMode);
  const labels = twoFactorLabels(useTranslations(), mode);

  /** For a change that got no answer. The message blames neither the password nor the code. */
  function unanswered(): TwoFactorFailure {
    warnOfLostAnswer(t, mode === 'backup-codes' ? 'codes_hint' : 'hint');
    void refresh();
    return { kind: 'failed', message: labels.passwordFailed };
  }

  // An enrollment changes nothing until its code is verified, so a lost answer to it needs no warning.
  const submitPassword = (password: string) =>
    mode === 'enable' ? OPERATIONS.enable(password) : OPERATIONS[mode](password).catch(unanswered);

  /** Shows backup codes that came after the dialog was closed. */
  function showLate(lateCodes: string[]) {
    // If this dialog is open again it is replaced, since the person would only ask for new codes in it. Any
    // other open dialog comes first.
    const show = isOpenNow.current ? open : openNext;
    show('two-factor', { mode, lateCodes });
  }

  return (
    <SharedModal
      isOpen={isOpen}
      onClose={close}
      mode={mode}
      labels={labels}
      onSubmitPassword={submitPassword}
      onVerifyCode={(code) => verifyTwoFactorCode(code).then(readTwoFactorAck, unanswered)}
      encodeQr={totpQrDataUrl}
      onCompleted={() => void refresh()}
      onLateCodes={showLate}
      lateCodes={data?.lateCodes}
    />
  );
}
