import { englishTranslator } from '@orvelle/app-core/i18n/english-translator.ts';
import { TranslatorContext } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { TwoFactorOutcome } from '@orvelle/app-core/security/two-factor.ts';
import { act, cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import type { TwoFactorLabels } from './two-factor-labels.ts';
import { TwoFactorModal } from './two-factor-modal.tsx';

afterEach(cleanup);

const labels = {
  title: 'Two-factor',
  passwordLabel: 'Password',
  passwordSubmit: { idle: 'Continue', busy: 'Loading' },
  enrollment: { qrDescription: 'Scan' },
} as TwoFactorLabels;

async function submitPassword() {
  const { promise, resolve } = Promise.withResolvers<TwoFactorOutcome>();
  const props = {
    labels,
    onClose: vi.fn(),
    onCompleted: vi.fn(),
    onLateCodes: vi.fn(),
    onSubmitPassword: vi.fn(() => promise),
    encodeQr: () => Promise.reject(new Error('no canvas')),
  };
  const modal = (isOpen: boolean) => (
    <TranslatorContext value={englishTranslator}>
      <TwoFactorModal {...props} isOpen={isOpen} mode="enable" />
    </TranslatorContext>
  );
  const { rerender } = render(modal(true));
  await userEvent.type(screen.getByLabelText('Password'), 'secret{Enter}{Enter}');
  expect(props.onSubmitPassword.mock.calls).toEqual([['secret']]);
  return {
    ...props,
    setOpen: (isOpen: boolean) => act(async () => rerender(modal(isOpen))),
    answer: (outcome: TwoFactorOutcome) => act(async () => resolve(outcome)),
  };
}

it('goes on with the key alone when the picture cannot be drawn', async () => {
  const { answer, onCompleted } = await submitPassword();
  await answer({ kind: 'enrolled', enrollment: { totpUri: 'otpauth://totp/x?secret=KEY', backupCodes: [] } });
  await screen.findByText('KEY');
  expect(screen.queryByRole('img')).toBeNull();
  expect(onCompleted).not.toHaveBeenCalled();
});

it.each<TwoFactorOutcome>([{ kind: 'ok' }, { kind: 'codes', backupCodes: ['a-code'] }])(
  'reports a late $kind, which neither closes nor fills the next opening',
  async (outcome) => {
    const { answer, setOpen, onClose, onCompleted, onLateCodes } = await submitPassword();
    await setOpen(false);
    await setOpen(true);
    await answer(outcome);
    expect(onCompleted).toHaveBeenCalledOnce();
    expect(onLateCodes.mock.calls).toEqual(outcome.kind === 'codes' ? [[['a-code']]] : []);
    expect(onClose).not.toHaveBeenCalled();
    expect(screen.getByLabelText('Password')).toHaveProperty('value', '');
  },
);
