import type { MutationResult } from '@orvelle/app-core/api/settle-write.ts';
import { englishTranslator } from '@orvelle/app-core/i18n/english-translator.ts';
import { TranslatorContext } from '@orvelle/app-core/i18n/use-translations.tsx';
import { act, cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { ConfirmByNameModal } from './confirm-by-name-modal.tsx';

afterEach(cleanup);

function setUp(targetName: string | null) {
  const answer = Promise.withResolvers<MutationResult>();
  const calls = { onClose: vi.fn(), onConfirm: vi.fn(() => answer.promise), onConfirmed: vi.fn() };
  const labels = { title: 'Sure?', description: '', cancel: 'Cancel', success: 'Done', failed: 'Failed' };
  const dialog = (isOpen: boolean, name: string | null) => (
    <TranslatorContext value={englishTranslator}>
      <ConfirmByNameModal
        {...calls}
        isOpen={isOpen}
        targetName={name}
        labels={{ ...labels, confirmLabel: 'Name', confirm: 'Delete', busy: 'Deleting' }}
      />
    </TranslatorContext>
  );
  const { rerender } = render(dialog(true, targetName));
  const show = (isOpen: boolean, name: string | null) => rerender(dialog(isOpen, name));
  return { ...calls, answer, show, type: (keys: string) => userEvent.type(field(), keys) };
}

const field = () => screen.getByRole<HTMLInputElement>('textbox', { name: 'Name' });

it.each([
  ['Our home', 'our home'],
  ['Our home', 'Our home '],
  [null, ''],
])('for %j sends nothing on %j', async (target, typed) => {
  const { type, onConfirm } = setUp(target);
  await type(`${typed}{Enter}`);
  expect(onConfirm).not.toHaveBeenCalled();
});

it('sends once, and a late answer leaves the next opening alone', async () => {
  const { type, show, answer, onConfirm, onClose, onConfirmed } = setUp('Our home');
  await type('Our home{Enter}{Enter}');
  expect(onConfirm).toHaveBeenCalledOnce();

  show(false, null);
  show(true, 'Our home');
  expect(screen.queryByText('Deleting')).toBeNull();
  await type('Our');
  await act(async () => answer.resolve({ outcome: 'ok' }));
  expect(onConfirmed).toHaveBeenCalledOnce();
  expect(onClose).not.toHaveBeenCalled();
  expect(field().value).toBe('Our');
});
