import { useIsMounted } from '@orvelle/app-core/hooks/use-is-mounted.ts';
import { useLatestRef } from '@orvelle/app-core/hooks/use-latest-ref.ts';
import {
  isCompleteTotpCode,
  type TwoFactorAck,
  type TwoFactorFailure,
  type TwoFactorMode,
  type TwoFactorOutcome,
} from '@orvelle/app-core/security/two-factor.ts';
import { useState } from 'react';
import { toast } from 'sonner';
import type { TwoFactorLabels } from './two-factor-labels.ts';

export interface TwoFactorModalProps {
  isOpen: boolean;
  onClose(): void;
  mode: TwoFactorMode;
  labels: TwoFactorLabels;
  /** Runs the mode's operation, which each begin with the password. */
  onSubmitPassword(password: string): Promise<TwoFactorOutcome>;
  onVerifyCode?(code: string): Promise<TwoFactorAck>;
  /** Answers the address of a picture. */
  encodeQr?(totpUri: string): Promise<string>;
  /** The account has changed. */
  onCompleted?(): void;
}

export type TwoFactorStep = 'password' | 'qr' | 'verify' | 'codes';

const START = {
  step: 'password' as TwoFactorStep,
  password: '',
  code: '',
  error: '',
  isSubmitting: false,
  totpUri: '',
  qrDataUrl: '',
  backupCodes: [] as string[],
};

const unanswered = (): TwoFactorFailure => ({ kind: 'failed', message: null });

export type TwoFactorFlow = ReturnType<typeof useTwoFactorFlow>;

/** One run through the dialog. Closing cancels no call: what it changes is still reported. */
export function useTwoFactorFlow(props: TwoFactorModalProps) {
  const { isOpen, onClose, labels, onSubmitPassword, onVerifyCode, encodeQr, onCompleted } = props;
  const [state, setState] = useState(START);
  const isMounted = useIsMounted();
  const isStillOpen = useLatestRef(isOpen);
  const update = (change: Partial<typeof START>) => setState((held) => ({ ...held, ...change }));
  const fail = (error: string) => update({ error, isSubmitting: false });

  function finish() {
    // Dismissed meanwhile, it would close whichever dialog has been opened since.
    if (isMounted.current && isStillOpen.current) onClose();
    if (labels.success) toast.success(labels.success);
  }

  async function submitPassword() {
    if (state.password === '') return fail(labels.passwordRequired);
    update({ error: '', isSubmitting: true });
    const outcome = await onSubmitPassword(state.password).catch(unanswered);
    if (outcome.kind === 'failed') return fail(outcome.message ?? labels.passwordFailed);
    if (outcome.kind === 'enrolled') {
      // Without a picture the key can still be typed in.
      const qrDataUrl = (await encodeQr?.(outcome.enrollment.totpUri).catch(() => '')) ?? '';
      return update({ ...outcome.enrollment, qrDataUrl, step: 'qr', isSubmitting: false });
    }
    if (outcome.kind === 'ok') finish();
    else update({ backupCodes: outcome.backupCodes, step: 'codes', isSubmitting: false });
    onCompleted?.();
  }

  async function submitCode() {
    if (!labels.enrollment || !onVerifyCode) return;
    if (!isCompleteTotpCode(state.code)) return fail(labels.enrollment.codeLength);
    update({ error: '', isSubmitting: true });
    const outcome = await onVerifyCode(state.code).catch(unanswered);
    if (outcome.kind === 'failed') return fail(outcome.message ?? labels.enrollment.verifyFailed);
    update({ step: 'codes', isSubmitting: false });
    onCompleted?.();
  }

  return {
    ...state,
    setPassword: (password: string) => update({ password }),
    setCode: (code: string) => update({ code }),
    goTo: (step: TwoFactorStep) => update({ step, error: '' }),
    submitPassword,
    submitCode,
    finish,
  };
}
