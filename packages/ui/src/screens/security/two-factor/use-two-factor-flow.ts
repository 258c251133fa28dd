import {
  isCompleteTotpCode,
  plainCode,
  type TwoFactorAck,
  type TwoFactorFailure,
  type TwoFactorMode,
  type TwoFactorOutcome,
} from '@orvelle/app-core/security/two-factor.ts';
import { useState } from 'react';
import { toast } from 'sonner';
import { type Opening, useWrite } from '../../../hooks/use-write.ts';
import type { TwoFactorLabels } from './two-factor-labels.ts';

export interface TwoFactorModalProps {
  isOpen: boolean;
  onClose(): void;
  mode: TwoFactorMode;
  labels: TwoFactorLabels;
  /** Sends what the mode asks for. All modes begin with the password. */
  onSubmitPassword(password: string): Promise<TwoFactorOutcome>;
  onVerifyCode?(code: string): Promise<TwoFactorAck>;
  /** Draws the address as a QR code, and answers the address of that picture. */
  encodeQr?(totpUri: string): Promise<string>;
  /** Called when the account has changed. */
  onCompleted?(): void;
  /**
   * Gets the codes that came after the dialog was dismissed. They replace all earlier
   * ones, and are told only once.
   */
  onLateCodes(codes: string[]): void;
  /** Codes that came late. With them, the dialog opens at its last step. */
  lateCodes?: string[];
}

export type TwoFactorStep = 'password' | 'qr' | 'verify' | 'codes';

const START = {
  step: 'password' as TwoFactorStep,
  password: '',
  code: '',
  error: '',
  totpUri: '',
  qrDataUrl: '',
  backupCodes: [] as string[],
};

const unanswered = (): TwoFactorFailure => ({ kind: 'failed', message: null });

export type TwoFactorFlow = ReturnType<typeof useTwoFactorFlow>;

/**
 * One run through the dialog. Closing it cancels no call: what a call has changed is still reported, and
 * new codes are still shown.
 */
export function useTwoFactorFlow(props: TwoFactorModalProps) {
  const { isOpen, onClose, labels, onSubmitPassword, onVerifyCode, encodeQr, onCompleted, lateCodes } = props;
  const [state, setState] = useState(() =>
    lateCodes ? { ...START, step: 'codes' as const, backupCodes: lateCodes } : START,
  );
  const { run, isBusy } = useWrite({ open: isOpen, onOpenChange: onClose });
  const update = (change: Partial<typeof START>) => setState((held) => ({ ...held, ...change }));
  const fail = (error: string) => update({ error });

  function showCodes({ isShown }: Opening, backupCodes: string[]) {
    if (isShown()) update({ backupCodes, step: 'codes' });
    else props.onLateCodes(backupCodes);
  }

  function finish({ close }: Opening) {
    close();
    if (labels.success) toast.success(labels.success);
  }

  async function submitPassword(opening: Opening) {
    if (state.password === '') return fail(labels.passwordRequired);
    update({ error: '' });
    const outcome = await onSubmitPassword(state.password).catch(unanswered);
    if (outcome.kind === 'failed') return fail(outcome.message ?? labels.passwordFailed);
    if (outcome.kind === 'enrolled') {
      // Without a picture, the key can still be typed in.
      const qrDataUrl = (await encodeQr?.(outcome.enrollment.totpUri).catch(() => '')) ?? '';
      return update({ ...outcome.enrollment, qrDataUrl, step: 'qr' });
    }
    if (outcome.kind === 'ok') finish(opening);
    else showCodes(opening, outcome.backupCodes);
    onCompleted?.();
  }

  async function submitCode(opening: Opening) {
    if (!labels.enrollment || !onVerifyCode) return;
    if (!isCompleteTotpCode(state.code)) return fail(labels.enrollment.codeLength);
    update({ error: '' });
    const outcome = await onVerifyCode(plainCode(state.code)).catch(unanswered);
    if (outcome.kind === 'failed') return fail(outcome.message ?? labels.enrollment.verifyFailed);
    showCodes(opening, state.backupCodes);
    onCompleted?.();
  }

  return {
    ...state,
    isSubmitting: isBusy,
    setPassword: (password: string) => update({ password }),
    setCode: (code: string) => update({ code }),
    goTo: (step: TwoFactorStep) => update({ step, error: '' }),
    submitPassword: () => run(submitPassword),
    submitCode: () => run(submitCode),
    finish: () => run(finish),
  };
}
